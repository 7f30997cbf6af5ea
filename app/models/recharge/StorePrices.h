#pragma once

#include <map>
#include <string>

struct RechargeProduct;

// Prices that the device's store asks for its products, in the player's own money.
class StorePrices {
public:
    void read();  // what the store has told since
    void forget() { prices_.clear(); }
    // Writes the price into the product: the store's, else its amount as the channel writes it.
    void apply(RechargeProduct& product) const;

private:
    struct Price {
        std::string price;
        std::string symbol;
        std::string currency{};
        std::string productName{};
    };
    void add(const std::string& productID, Price price);

    std::map<std::string, Price> prices_;
};
