/*
 * Shows the agenda with one row per person and one column per day, each square opening the post
 * and day it stands for. The board lines are regrouped by person in agendaPorPessoa, the chosen
 * people are picked from that result, and Item draws each entry from the SITUACOES table. A person
 * may have several entries on a day, and these are stacked in the same column.
 */
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { agendaPorPessoa, type ItemDaAgenda, type SituacaoNaAgenda } from '../agendaPorPessoa'
import type { LugarNaAgenda } from '../gravarTurnos'
import type { LinhaDoQuadro } from '../quadro'
import type { Agenda } from '../useAgenda'
import { Grade, LinhaDaGrade, NumeroDoDia, QUADRADO } from './Grade'

/**
 * The Record type requires an entry for each situation, so a new one will not compile until it has
 * a letter, a label and a colour. The legend under the grid is written by hand and must follow.
 */
const SITUACOES: Readonly<Record<SituacaoNaAgenda, { letra: string; rotulo: string; cor: string }>> = {
  trabalha: { letra: 'T', rotulo: 'Trabalha', cor: 'bg-emerald-50 text-emerald-800' },
  'nao-publicado': { letra: 'T', rotulo: 'Não publicado', cor: 'border border-dashed border-slate-400 text-slate-700' },
  falta: { letra: 'F', rotulo: 'Falta', cor: 'bg-red-100 text-red-800' },
  afastada: { letra: 'A', rotulo: 'Afastamento', cor: 'bg-amber-100 text-amber-900' },
  remanejo: { letra: 'R', rotulo: 'Remanejo', cor: 'bg-indigo-50 text-indigo-800' },
  dispensada: { letra: 'D', rotulo: 'Dispensa', cor: 'bg-slate-100 text-slate-600' },
}

interface PropsDoItem {
  nome: string
  dia: Dia
  item: ItemDaAgenda
  /**
   * True when there is room for words on wide screens, which here means periods of up to 7 days.
   * Narrow screens show the letter in either case.
   */
  porExtenso: boolean
  aoAbrir: (lugar: LugarNaAgenda) => void
}

function Item({ nome, dia, item, porExtenso, aoAbrir }: PropsDoItem) {
  const { letra, rotulo, cor } = SITUACOES[item.situacao]
  // A specific reason replaces the general label, and empty parts are dropped before joining. The
  // same text serves as tooltip and accessible name, because the letter alone says too little.
  const texto = [item.motivo ?? rotulo, item.postoNome, item.horario, item.avulso && 'avulso']
    .filter(Boolean)
    .join(' · ')
  // The letter C takes the place of T only for casual cover, so an avulso entry marked as falta
  // still shows F. Unpublished cover also shows C and keeps the dashed border.
  return (
    <button
      type="button"
      title={texto}
      aria-label={`${nome}, ${diaEMes(dia)}: ${texto}`}
      onClick={() => aoAbrir({ postoId: item.postoId, data: dia })}
      className={juntarClasses(QUADRADO, cor, 'hover:ring-2 hover:ring-marca-400')}
    >
      <NumeroDoDia dia={dia} />
      <span className={porExtenso ? 'lg:hidden' : undefined}>{item.avulso && letra === 'T' ? 'C' : letra}</span>
      {porExtenso && (
        <span className="w-full px-1.5 text-xs leading-4 font-normal *:block *:truncate max-lg:hidden">
          <span className="font-medium">{item.motivo ?? (item.horario || rotulo)}</span>
          <span>{item.postoNome}</span>
        </span>
      )}
    </button>
  )
}

interface Props extends Pick<PropsDoItem, 'aoAbrir'> {
  agenda: Agenda
  linhas: readonly LinhaDoQuadro[]
  /** Quem os filtros escolheram; nulo são todos. */
  quem: ReadonlySet<string> | null
}

export function GradeDasPessoas({ agenda: { dias, hoje }, linhas, quem, aoAbrir }: Props) {
  // The regrouping depends on the lines and days alone, so a change in quem only repeats the cheap
  // filter below.
  const todas = useMemo(() => agendaPorPessoa(linhas, dias), [linhas, dias])
  const pessoas = quem ? todas.filter(({ funcionarioId }) => quem.has(funcionarioId)) : todas
  // itensDosDias is read by the index of dias, so agendaPorPessoa has to return one list per day
  // in the same order. A day with no entries still renders its empty div, which keeps the
  // following days in their columns. Entries are keyed by post, so a person may have at most one
  // per post on a day.
  return (
    <Grade titulo="Pessoas" dias={dias} hoje={hoje}>
      <ListaLonga itens={pessoas} idDe={({ funcionarioId }) => funcionarioId} alturaDoItem={49}>
        {({ nome, funcao, vinculo, diasDeTrabalho, dias: itensDosDias }) => (
          <LinhaDaGrade
            nome={nome}
            apoio={`${pluralizar(diasDeTrabalho, 'dia', 'dias')} · ${funcao}${vinculo === 'freelancer' ? ' · freelancer' : ''}`}
          >
            {dias.map((dia, i) => (
              <div key={dia} className="grid min-w-0 grid-cols-1 gap-0.5">
                {itensDosDias[i]!.map(item => (
                  <Item
                    key={item.postoId}
                    nome={nome}
                    dia={dia}
                    item={item}
                    aoAbrir={aoAbrir}
                    porExtenso={dias.length <= 7}
                  />
                ))}
              </div>
            ))}
          </LinhaDaGrade>
        )}
      </ListaLonga>
      <p className="px-3 py-2 text-xs text-slate-600">
        T trabalha · C cobre · F falta · A afastamento · R remanejo · D dispensa · tracejado: falta publicar
      </p>
    </Grade>
  )
}
