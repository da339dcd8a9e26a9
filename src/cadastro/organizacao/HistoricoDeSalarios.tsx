/*
 * Shows the salary changes of the job positions in a drawer, each worded according to its kind,
 * with when, from where and by whom it was made.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { AlteracaoDeSalario } from '../tipos'

/**
 * Cap on rendered entries: with 130 records, the last 30 of the array are not shown.
 */
const A_VISTA = 100

/**
 * Only null becomes a dash; zero is still formatted as money.
 */
const valor = (centavos: number | null): string => (centavos === null ? '—' : formatarCentavos(centavos))

/**
 * Being a Record over tipo, it fails to compile if a new kind of change has no wording here.
 */
const OQUE_MUDOU: Record<AlteracaoDeSalario['tipo'], (alteracao: AlteracaoDeSalario) => string> = {
  criado: ({ para }) => `criado com ${valor(para)}`,
  removido: ({ de }) => `removido (era ${valor(de)})`,
  salario: ({ de, para }) => `${valor(de)} → ${valor(para)}`,
}

interface Props {
  /**
   * Must arrive newest first: nothing here sorts it, and the cap keeps the start of the array.
   */
  historico: readonly AlteracaoDeSalario[]
  aberto: boolean
  aoFechar: () => void
}

export const HistoricoDeSalarios = ({ historico, aberto, aoFechar }: Props) => (
  <Gaveta
    aberto={aberto}
    aoFechar={aoFechar}
    titulo="Histórico de salários"
    subtitulo="Da mudança mais nova à mais antiga"
  >
    {historico.length === 0 && (
      <MensagemVazia message="Nenhuma alteração de salário registrada ainda. Cada mudança salva daqui em diante aparece nesta lista." />
    )}
    <ol className="divide-y divide-slate-100">
      {historico.slice(0, A_VISTA).map((alteracao, i) => (
        <li key={i} className="py-2.5 text-sm">
          <div className="flex flex-wrap items-baseline justify-between gap-x-3">
            <span className="font-medium text-slate-900">{alteracao.cargo}</span>
            <span className="tabular-nums">{OQUE_MUDOU[alteracao.tipo](alteracao)}</span>
          </div>
          <p className="text-xs text-slate-600 tabular-nums">
            {dataHoraBr(alteracao.em)} · {alteracao.origem === 'manual' ? 'à mão' : `da ${alteracao.origem}`}
            {alteracao.por && ` · ${alteracao.por}`}
          </p>
        </li>
      ))}
    </ol>
  </Gaveta>
)
