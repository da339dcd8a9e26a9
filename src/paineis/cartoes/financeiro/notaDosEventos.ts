import { somaDe } from '@/data/empresa/somaDe'
import { ORIGEM_DOS_EVENTOS } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { enderecoDoFinanceiroDosEventos } from '@/eventos/financeiro/secoes'
import type { Fatura } from '@/faturamento/tipos'
import type { MovimentoDeCaixa } from '@/financeiro/projecao/movimentos'

const nota = (centavos: number): string =>
  centavos ? ` · ${formatarCentavos(centavos)} são dos eventos, no Financeiro dos Eventos` : ''

/** A tela que o cartão abre só lista os lançamentos dela: a diferença é isto. */
export const notaDosEventos = (movimentos: readonly MovimentoDeCaixa[]): string =>
  nota(
    somaDe(
      movimentos.filter(({ deEvento }) => deEvento),
      ({ valorCentavos }) => valorCentavos,
    ),
  )

export const notaDasFaturasDosEventos = (faturas: readonly Fatura[], valorDe: (fatura: Fatura) => number): string =>
  nota(
    somaDe(
      faturas.filter(({ origem }) => origem === ORIGEM_DOS_EVENTOS),
      valorDe,
    ),
  )

/** Se tudo o que o cartão soma é dos eventos, "Contas a Receber" abriria vazia. */
export const atalhoDoReceber = (
  somados: readonly { origem?: string; deEvento?: true }[],
  texto: string,
): { para: string; texto: string } =>
  somados.length && somados.every(({ origem, deEvento }) => deEvento || origem === ORIGEM_DOS_EVENTOS)
    ? { para: enderecoDoFinanceiroDosEventos('faturas'), texto: 'abrir o Financeiro dos Eventos' }
    : { para: '/app/faturas', texto }
