import type { Banco } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import type { soOAlcance } from '@/sessao/permissoes/limites'
import { compararGravidade, type GravidadeDaCobranca } from '../cobranca'
import type { ReguaDoGestor } from '../reguas'

/** Do que se acha sobre alguém: é pelo começo dela que se apaga o que se disse de quem saiu do cadastro. */
export const chaveDaPessoa = (funcionarioId: string, fato: string): string => `${funcionarioId}/${fato}`

/** Uma pendência, com as palavras que só lê quem a pode ver. */
export interface ItemAchado {
  reguaId: string
  texto: string
  gravidade: GravidadeDaCobranca
  /** O registro de que fala. */
  chave?: string
  /** Quantas coisas o texto conta; sem ele, uma. */
  quantos?: number
  valorCentavos?: number
  /** Desde quando está pendente, se o registro o diz. */
  desde?: Dia
  /** Continua por resolver, mas o dia do fato já passou: não se cobra, e só diz por que a cobrança acabou. */
  foraDaJanela?: boolean
}

export type Alcance = ReturnType<typeof soOAlcance>

/** De onde saem as pendências de um setor. Lê-se uma vez, do ambiente inteiro; depois, cada um só acha o que alcança. */
export interface Fonte {
  nome: string
  /** As réguas que ela responde: se não se pôde ler, as cobranças delas ficam como estavam. */
  reguas: readonly ReguaDoGestor[]
  ler: (banco: Banco, ambiente: string, hoje: Dia) => Promise<(alcanca: Alcance) => ItemAchado[]>
}

export interface Achado {
  gravidade: GravidadeDaCobranca
  itens: ItemAchado[]
  quantos: number
  valorCentavos: number | null
  desde: Dia | null
}

const SEM_DIA = '9999'

export function reunirAchado(itens: readonly ItemAchado[]): Achado {
  const emOrdem = itens.toSorted(
    (a, b) => compararGravidade(a, b) || compararTexto(a.desde ?? SEM_DIA, b.desde ?? SEM_DIA),
  )
  const comValor = itens.filter(({ valorCentavos }) => valorCentavos !== undefined)
  return {
    gravidade: emOrdem[0]!.gravidade,
    itens: emOrdem,
    quantos: itens.reduce((soma, { quantos = 1 }) => soma + quantos, 0),
    valorCentavos: comValor.length ? comValor.reduce((soma, item) => soma + item.valorCentavos!, 0) : null,
    desde: itens.flatMap(({ desde }) => desde ?? []).sort()[0] ?? null,
  }
}
