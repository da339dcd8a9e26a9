/*
 * Shows the history of one entry as a list of acts, each with a coloured dot, author, moment,
 * changed fields and reason. The order comes ready from `entradasDoHistorico`; nothing is sorted
 * here.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import type { EntradaDoHistorico, LancamentoComTrilhas, Mudanca } from '@/data/lancamentos/trilhas'
import { juntarClasses } from '@/data/texto/basico'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { entradasDoHistorico } from './exclusaoDoLancamento'

/**
 * Keyed by the type's own union, so a new kind of act without a colour fails to compile.
 */
const CORES: Record<EntradaDoHistorico['tipo'], string> = {
  criacao: 'bg-slate-400',
  correcao: 'bg-amber-500',
  estorno: 'bg-orange-500',
  cancelamento: 'bg-red-500',
  exclusao: 'bg-red-500',
  restauracao: 'bg-emerald-500',
}

/**
 * `em` may be a plain day or a full instant, and each has its own formatter. The fallback covers
 * both branches: an empty text from either becomes "data não registrada".
 */
const quando = (em: string) => (ehDiaIso(em) ? diaBr(em) : dataHoraBr(em).replace(',', '')) || 'data não registrada'

/**
 * With one side missing, a dash stands in for it: an empty `de` and "Rui" in `para` give "— →
 * Rui". With both missing, it says just "alterado".
 */
const LinhaDaMudanca = ({ campo, de, para }: Mudanca) => (
  <p>
    {campo}:{' '}
    {de || para ? (
      <>
        <s>{de || '—'}</s> → {para || '—'}
      </>
    ) : (
      'alterado'
    )}
  </p>
)

export function HistoricoDoLancamento({ lancamento }: { lancamento: LancamentoComTrilhas }) {
  const entradas = entradasDoHistorico(lancamento)
  return (
    <BlocoDaJanela titulo="Histórico deste lançamento">
      {entradas.length === 0 && (
        <p className="text-sm text-slate-600">
          Nenhuma correção registrada. Toda alteração daqui em diante fica aqui, com o nome de quem fez e o motivo.
        </p>
      )}
      <ol className="flex flex-col gap-3 text-sm text-slate-600">
        {entradas.map(({ tipo, titulo, por, em, mudancas, motivo }, i) => (
          <li key={i} className="flex gap-2.5">
            <span aria-hidden className={juntarClasses('mt-1.5 size-2 shrink-0 rounded-full', CORES[tipo])} />
            <div className="min-w-0 break-words">
              <p>
                <span className="font-medium text-slate-900">{titulo}</span> · {por || '—'} · {quando(em)}
              </p>
              {mudancas?.map(mudanca => (
                <LinhaDaMudanca key={mudanca.campo} {...mudanca} />
              ))}
              {motivo && <p>Motivo: {motivo}</p>}
            </div>
          </li>
        ))}
      </ol>
    </BlocoDaJanela>
  )
}
