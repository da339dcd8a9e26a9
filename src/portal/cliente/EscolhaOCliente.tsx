import { Vazio } from '@/data/ui/pagina/Vazio'

export const EscolhaOCliente = () => (
  <Vazio titulo="Escolha o cliente" dica="A tela abre como ele a vê, com os postos dele." />
)
