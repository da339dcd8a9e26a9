import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'

export const acesso: TabelaDeAcesso<Ator> = {
  // Um pedido só nasce e anda pelas mãos de quem compra; a ficha apenas o mostra.
  beneficios_pedidos: { ...leituraDe('beneficios_pedidos'), escreve: () => false, indices: [['competencia']] },
  beneficios_extratos: { ...leituraDe('beneficios_extratos'), escreve: () => false, indices: [['funcionarioId']] },
}
