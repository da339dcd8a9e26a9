/*
 * Draws the pieces used to show a benefit account: a money column, a list of sentences and a block
 * with one person's accounts in a month. The month block walks the accounts by key, looks up the
 * reasons under that same key and hands them to the sentence list. Warnings and whatever stayed
 * out of the account close the block in one more list, warnings first.
 */
import type { ReactNode } from 'react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { colunaDeNumero } from '@/data/ui/listas/colunaDeNumero'
import { rotuloDaConta } from '../../contaCorrente/chaveDaConta'
import { valorComSinal } from '../../contaCorrente/textos'
import type { ExtratoDaApuracao } from '../../contaCorrente/tipos'

export const colunaDeDinheiro = <L,>(
  header: string,
  accessor: (linha: L) => number,
  escrever: (centavos: number, linha: L) => ReactNode = formatarCentavos,
) => colunaDeNumero(header, accessor, escrever)

/**
 * Repeated sentences appear once, and that uniqueness is also what lets the sentence itself serve
 * as the React key.
 */
export const Frases = ({ frases }: { frases: readonly string[] }) => (
  <ul className="mt-1 list-disc pl-4 text-sm text-slate-600">
    {[...new Set(frases)].map(frase => (
      <li key={frase}>{frase}</li>
    ))}
  </ul>
)

type MesDaPessoa = Pick<ExtratoDaApuracao, 'contas' | 'porQue' | 'foraDaConta' | 'avisos'>

/** Cada conta de uma pessoa num mês, com o porquê. */
export const ContasDoMes = ({ mes: { contas, porQue, foraDaConta = [], avisos = [] } }: { mes: MesDaPessoa }) => (
  <div className="flex flex-col gap-3">
    {Object.entries(contas).map(([chave, conta]) => (
      <div key={chave} className="text-sm">
        <p className="flex flex-wrap justify-between gap-x-4 font-medium text-slate-900">
          {rotuloDaConta(chave)}
          <span className="tabular-nums">saldo {valorComSinal(conta.saldoCentavos)}</span>
        </p>
        <p className="text-slate-700 tabular-nums">
          {conta.soSaldo
            ? 'Sem pedido no mês.'
            : `Comprado ${formatarCentavos(conta.previstoCentavos)} → realizado ${formatarCentavos(conta.realizadoCentavos)}${conta.semPonto ? ' (sem ponto)' : ''}`}
        </p>
        <Frases frases={porQue?.[chave] ?? []} />
      </div>
    ))}
    <Frases frases={[...avisos, ...foraDaConta]} />
  </div>
)
