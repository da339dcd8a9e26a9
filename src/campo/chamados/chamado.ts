import type { Instante } from '@nuvem/comum/valores'
import type { Tom } from '@/data/ui/avisos/Selo'

export const STATUS_DO_CHAMADO: Readonly<Record<string, Tom>> = {
  Aberto: 'atencao',
  'Em atendimento': 'aCaminho',
  Concluído: 'ok',
}
export const CHAMADO_ABERTO = 'Aberto'
export const STATUS_EM_ABERTO = [CHAMADO_ABERTO, 'Em atendimento']

export const MAXIMO_DO_TITULO = 120
export const MAXIMO_DO_TEXTO = 4_000

/** Coleção `chamados`: o que um cliente pede para um dos seus postos. */
export interface Chamado {
  id: string
  titulo: string
  descricao: string
  status: string
  postoId: string
  clienteId: string
  /** Quem o abriu, e quem da equipe mexeu nele por último: o servidor é que os escreve. */
  abertoPorNome?: string
  atendidoPorNome?: string
  /** O que o cliente lê. */
  resposta?: string
  criadoEm?: Instante
  atualizadoEm?: Instante
  demo?: true
}

const cabe = (texto: unknown, maximo: number): boolean =>
  typeof texto === 'string' && texto.trim() !== '' && texto.length <= maximo

export const errosDoChamado = ({ postoId, titulo, descricao }: Partial<Chamado>) => ({
  postoId: !postoId && 'Escolha o posto.',
  titulo: !cabe(titulo, MAXIMO_DO_TITULO) && 'Diga em poucas palavras o que precisa.',
  descricao: !cabe(descricao, MAXIMO_DO_TEXTO) && 'Conte o que aconteceu.',
})
