/**
 * Os botões de quem vai usar um carro ("Ler o QR do carro", "Retirar ou devolver") e, com `carro` no endereço, o
 * formulário no lugar do resto. A tela das vistorias a mostra no alto; um cartão de carro abre o formulário por
 * `enderecoDaVistoriaDoCarro`.
 */
export function EntradaDoMotorista() {
  return null
}
