/*
 * Draws the controls above the grid: period navigation, the period and view switches, the search
 * box and six filters. It holds no state of its own; each control sends a partial change to mudar
 * and shows the value that comes back in estado. The filter choices are built from the posts and
 * postings already loaded in the agenda.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useMemo } from 'react'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { somarDias } from '@/data/calendario/dias'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDosValores } from '@/data/ui/listas/opcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { type EstadoDaAgenda, inicioDoPeriodo, PERIODOS_DA_AGENDA, SEM_FILTROS } from './estadoDaAgenda'
import { SITUACOES_DA_AGENDA } from './filtroDaAgenda'
import type { Agenda } from './useAgenda'

/**
 * Segment ids are strings, so the number of days is turned into text here and back with Number
 * when a choice arrives.
 */
const PERIODOS = PERIODOS_DA_AGENDA.map(dias => ({ id: String(dias), nome: `${dias} dias` }))
const VISTAS = { posto: 'Por posto', pessoa: 'Por pessoa' }
const VINCULOS = [
  { id: 'clt', nome: 'CLT' },
  { id: 'freelancer', nome: 'Freelancer' },
]
const SITUACOES = [...SITUACOES_DA_AGENDA].map(([id, { rotulo }]) => ({ id, nome: rotulo }))

interface Props {
  agenda: Agenda
  estado: EstadoDaAgenda
  mudar: (mudanca: Partial<EstadoDaAgenda>) => void
  mostrando: number | undefined
}

export function BarraDaAgenda({ agenda, estado, mudar, mostrando }: Props) {
  const { hoje, dias, escalas, pessoaDe, postoDe, clienteDe } = agenda
  const { inicio, periodo } = estado
  // Built once per data load rather than on each keystroke, since every filter change renders the
  // bar again.
  const opcoes = useMemo(() => {
    const postos = postosAtivos([...postoDe.values()])
    const ativas = escalas.filter(lotacaoEmVigor)
    // Clients come from the active posts, without duplicates; an id with no client record yields
    // an empty array, which flatMap drops. Roles and shift patterns come from postings in force,
    // so no choice stands for ended ones alone.
    return {
      cliente: [...new Set(postos.map(({ clienteId }) => clienteId))].flatMap(id => clienteDe.get(id) ?? []),
      posto: postos,
      funcao: opcoesDosValores(ativas, ({ funcionarioId }) => pessoaDe.get(funcionarioId)?.cargo),
      jornada: opcoesDosValores(ativas, ({ tipoJornada }) => tipoJornada),
      vinculo: VINCULOS,
      situacao: SITUACOES,
    }
  }, [escalas, pessoaDe, postoDe, clienteDe])
  // Each key of opcoes must also be a field of estado, because the same name reads the value,
  // picks the choices and forms the change. Situations keep their declared order; the others are
  // sorted.
  const filtro = (campo: keyof typeof opcoes, rotulo: string, todos = 'Todos') => ({
    rotulo,
    todos,
    valor: estado[campo],
    opcoes: opcoes[campo],
    ordenar: campo !== 'situacao',
    aoMudar: (valor: string) => mudar({ [campo]: valor }),
  })
  // Anchor for switching the period length. If today is among the visible days, the new period is
  // computed from today, otherwise from the first visible day, so someone browsing another month
  // is not pulled back to today.
  const emVista = dias.includes(hoje) ? hoje : inicio

  // The arrows move by exactly one period: from day 1 with 7 days shown, they go to day 8 or back
  // 7 days, leaving no gap or overlap. The period switch changes length and start in a single
  // update.
  return (
    <>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <div className="flex items-center gap-1">
          <BotaoIcone title="Período anterior" onClick={() => mudar({ inicio: somarDias(inicio, -periodo) })}>
            <ChevronLeft aria-hidden size={18} />
          </BotaoIcone>
          <p aria-live="polite" className="text-sm font-semibold text-slate-900 tabular-nums">
            {diaEMes(inicio)} a {diaBr(dias.at(-1))}
          </p>
          <BotaoIcone title="Próximo período" onClick={() => mudar({ inicio: somarDias(inicio, periodo) })}>
            <ChevronRight aria-hidden size={18} />
          </BotaoIcone>
          <Botao variante="secundario" onClick={() => mudar({ inicio: inicioDoPeriodo(hoje, periodo) })}>
            Hoje
          </Botao>
        </div>
        <Segmentos
          rotulo="Período"
          valor={String(periodo)}
          opcoes={PERIODOS}
          aoMudar={valor => mudar({ periodo: Number(valor), inicio: inicioDoPeriodo(emVista, Number(valor)) })}
        />
        <Segmentos rotulo="O que ver" valor={estado.ver} opcoes={VISTAS} aoMudar={ver => mudar({ ver })} />
      </div>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={estado.busca}
            aoMudar={busca => mudar({ busca })}
            placeholder="Buscar posto, cliente ou pessoa"
          />
        }
        filtros={[
          filtro('situacao', 'Situação', 'Todas'),
          filtro('cliente', 'Cliente'),
          filtro('posto', 'Posto'),
          filtro('funcao', 'Função', 'Todas'),
          filtro('jornada', 'Jornada', 'Todas'),
          filtro('vinculo', 'Vínculo'),
        ]}
        mostrando={mostrando}
        total={agenda.linhas?.length}
        nomeDoItem={['posto', 'postos']}
        aoLimpar={() => mudar(SEM_FILTROS)}
      />
    </>
  )
}
