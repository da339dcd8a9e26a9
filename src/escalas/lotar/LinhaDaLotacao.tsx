/*
 * Draws one allocation as a row: an optional checkbox for batch marking, and a button with person,
 * posto, schedule, the next seven days and status. The row holds no state; it derives its texts
 * and highlights from linha and hoje and reports clicks through aoMarcar and aoAbrir. It is
 * memoised, so a long list redraws cheaply as long as the parent passes stable callbacks and line
 * objects.
 */
import { memo } from 'react'
import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA_CURTOS, diaEMes } from '@/data/calendario/textos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { MOTIVOS_DE_ZERAR, periodoNaData } from '../jornada/escalaZerada'
import { descricaoDoPadrao } from '../jornada/textosDaEscala'
import type { Lotacao } from '../tipos'
import { type LinhaDeEscala, proximosSeteDias } from './listaDeEscalas'

interface Props {
  linha: LinhaDeEscala
  hoje: Dia
  marcada: boolean
  /**
   * When absent, the row has no checkbox and the button takes over the left padding.
   */
  aoMarcar?: (id: string) => void
  aoAbrir: (lotacao: Lotacao) => void
}

const APOIO = 'block xl:truncate text-xs leading-4 text-slate-600'

function SeteDias({ linha: { lotacao, semServico }, hoje }: Pick<Props, 'linha' | 'hoje'>) {
  // semServico lives on the line and not inside lotacao, so it is merged in before the days are
  // computed. The weekday name also serves as the React key, which works because seven days in a
  // row never repeat a weekday.
  const dias = proximosSeteDias({ ...lotacao, semServico }, hoje).map(dia => ({
    ...dia,
    nome: DIAS_DA_SEMANA_CURTOS[diaDaSemana(dia.dataISO)]!,
  }))
  // flatMap flattens arrays but not strings: a working day adds its whole name and a day off adds
  // nothing. With five working days out of seven the label lists five names; with none it reads
  // 'nenhum'.
  const trabalhados = dias.flatMap(({ nome, trabalha }) => (trabalha ? nome : []))
  return (
    <span
      role="img"
      title="Próximos 7 dias: cheio = trabalha"
      aria-label={`Nos próximos 7 dias trabalha: ${trabalhados.join(', ') || 'nenhum'}`}
      className="flex gap-0.5"
    >
      {dias.map(({ nome, trabalha }) => (
        <span
          key={nome}
          className={juntarClasses(
            'w-3.5 text-center text-[0.625rem] leading-4 text-slate-600 after:block after:size-3.5 after:rounded-xs after:border',
            trabalha ? 'after:border-marca-600 after:bg-marca-600' : 'after:border-slate-300',
          )}
        >
          {nome[0]}
        </span>
      ))}
    </span>
  )
}

/**
 * aoMarcar receives the id and aoAbrir the lotacao, so one pair of functions serves all rows.
 * Closures created per row would defeat the memo.
 */
export const LinhaDaLotacao = memo(({ linha, hoje, marcada, aoMarcar, aoAbrir }: Props) => {
  const { lotacao, nome, cargo, matricula, posto, cliente, ativa, pendencia } = linha
  const { tipoJornada, horaEntrada, horaSaida } = lotacao
  const { regra, proximo, falta } = descricaoDoPadrao(lotacao, hoje)
  // An ended allocation gives false here, so it gets no badge even if a zeroed period covers
  // today. A period without a motivo falls back to a general label.
  const zerada = ativa && periodoNaData(lotacao.escalaZerada, hoje)
  // Colours the schedule column when the pattern is incomplete or there is a pendencia. The row
  // background is decided apart from this: being marked wins over pendencia, so a selected row
  // stays recognisable.
  const destaque = falta || !!pendencia
  // The checkbox sits beside the button instead of inside it, so marking a row does not also open
  // it.
  return (
    <div
      className={juntarClasses(
        'flex border-t border-slate-100 text-sm',
        marcada ? 'bg-marca-50' : pendencia ? 'bg-amber-50' : 'hover:bg-slate-50',
      )}
    >
      {aoMarcar && (
        <label
          className="flex w-11 shrink-0 items-center justify-center"
          title={ativa ? 'Marcar para alterar em lote' : 'Lotação encerrada não entra no lote'}
        >
          <input
            type="checkbox"
            aria-label={`Marcar ${nome || 'lotação'} para alterar em lote`}
            disabled={!ativa}
            checked={marcada}
            onChange={() => aoMarcar(lotacao.id)}
            className="size-4 accent-marca-600"
          />
        </label>
      )}
      <button
        type="button"
        onClick={() => aoAbrir(lotacao)}
        className={juntarClasses(
          'grid min-w-0 flex-1 grid-cols-[minmax(0,1fr)_auto] items-center gap-x-2 sm:gap-x-4 gap-y-1.5 py-2.5 pr-3 text-left text-slate-800 xl:grid-cols-[minmax(0,4fr)_minmax(0,4fr)_minmax(0,5fr)_7rem_6rem]',
          !aoMarcar && 'pl-3',
        )}
      >
        <span className="min-w-0 max-xl:col-span-2">
          <span className="block truncate font-medium text-slate-900">
            {nome || seNaoVeio('funcionarios_quadro', 'Func. removido')}
          </span>
          <span className={APOIO}>{matricula ? `${cargo} · mat. ${matricula}` : cargo}</span>
          {zerada && (
            <Selo tom="info" quebra>
              {`${zerada.motivo ? MOTIVOS_DE_ZERAR[zerada.motivo] : 'Escala zerada'} · desde ${diaEMes(zerada.inicio)}`}
            </Selo>
          )}
        </span>
        <span className="min-w-0 max-xl:row-start-2">
          <span className="block truncate">{posto}</span>
          <span className={APOIO}>{cliente}</span>
        </span>
        <span className={juntarClasses('min-w-0 max-xl:row-start-3', destaque && 'font-medium text-amber-900')}>
          <span className="block xl:truncate">{`${tipoJornada || 'Sem jornada'} · ${regra}`}</span>
          <span className={APOIO}>
            {(horaEntrada && horaSaida ? `${horaEntrada}–${horaSaida}` : 'sem horário') + (proximo && ` · ${proximo}`)}
          </span>
        </span>
        <span className="max-xl:row-start-2">{ativa && <SeteDias linha={linha} hoje={hoje} />}</span>
        <span className="justify-self-end max-xl:row-start-3">
          <Selo tom={ativa ? 'ok' : 'neutro'}>{ativa ? 'Ativo' : 'Inativo'}</Selo>
        </span>
      </button>
    </div>
  )
})
