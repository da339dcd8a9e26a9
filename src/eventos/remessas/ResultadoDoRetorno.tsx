/*
 * Shows in a dialog what importing a bank return produced. Alerts come first, then a line per
 * remessa, then a sentence counting the payments that brought nothing new, and last the payment
 * lists, with refused and ownerless ones ahead of scheduled and paid. It keeps no state:
 * everything comes in `retorno`, and closing is left to the caller through `aoFechar`.
 */
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import type { LinhaDoRetorno } from './conciliar'
import type { ResultadoDoRetorno as Resultado } from './servidor/acaoDaRemessa.funcao'

/**
 * An empty list yields `false`, which React renders as nothing, so the block and its title vanish
 * together; testing `linhas.length` alone would print a 0. The index serves as key because two
 * payments may share name, value and reason.
 */
const Pagamentos = ({ titulo, linhas }: { titulo: string; linhas: readonly LinhaDoRetorno[] }) =>
  linhas.length > 0 && (
    <BlocoDaJanela titulo={`${titulo}: ${linhas.length}`}>
      <ul className="max-h-64 divide-y divide-slate-200 overflow-y-auto text-sm">
        {linhas.map(({ nome, valorCentavos, motivo }, i) => (
          <li key={i} className="flex gap-3 py-2">
            <span className="min-w-0 flex-1">
              {nome}
              {motivo && <span className="block text-xs text-slate-600">{motivo}</span>}
            </span>
            <span className="tabular-nums">{formatarCentavos(valorCentavos)}</span>
          </li>
        ))}
      </ul>
    </BlocoDaJanela>
  )

export function ResultadoDoRetorno({ retorno, aoFechar }: { retorno: Resultado; aoFechar: () => void }) {
  // `repetidos` and `maisAntigos` are counts, and a zero is dropped before the join: 2 and 0 give
  // a single phrase with no "; ".
  const { banco, dia, pagos, recusados, agendados, semDono, repetidos, maisAntigos, alertas, remessas } = retorno
  return (
    <Janela
      open
      size="lg"
      aoFechar={aoFechar}
      title={`Retorno do ${banco}`}
      subtitulo={dia ? `Arquivo de ${diaBr(dia)}` : undefined}
    >
      <div className="flex flex-col gap-3">
        {alertas.map(alerta => (
          <Aviso key={alerta} gravidade="impede">
            {alerta}
          </Aviso>
        ))}
        {remessas.map(({ id, nsa, frase, status }) => (
          <p key={id} className="text-sm text-slate-700">
            <b>NSA {nsa}</b> ({status}) — {frase}
          </p>
        ))}
        {(repetidos > 0 || maisAntigos > 0) && (
          <p className="text-sm text-slate-600">
            {[
              repetidos && `${pluralizar(repetidos, 'pagamento', 'pagamentos')} o banco já tinha dito`,
              maisAntigos && `${pluralizar(maisAntigos, 'já se sabia', 'já se sabiam')} por um arquivo mais novo`,
            ]
              .filter(Boolean)
              .join('; ')}
            .
          </p>
        )}
      </div>
      <Pagamentos titulo="Recusados" linhas={recusados} />
      <Pagamentos titulo="Sem dono" linhas={semDono} />
      <Pagamentos titulo="Agendados" linhas={agendados} />
      <Pagamentos titulo="Pagos" linhas={pagos} />
    </Janela>
  )
}
