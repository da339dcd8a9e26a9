/*
 * Draws the report picker with its period and the filter bar below it. Neither component keeps
 * state: values come from `filtros`, and each choice goes out through `mudar` as a partial change.
 * The catalogue supplies the report options and decides whether grouping is offered.
 */
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { CampoDeFiltro, FiltrosDaLista, ListaDoFiltro } from '@/data/ui/listas/filtros'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { CAMPOS_DO_FILTRO, MOVIMENTOS, ROTULOS_DOS_GRUPOS, SEM_FILTROS } from '../filtros'
import { doCatalogo, RELATORIOS } from '../relatoriosBeneficio'
import type { CampoDoFiltro, FiltrosDoRelatorio } from '../tipos'

interface Props {
  filtros: FiltrosDoRelatorio
  /**
   * Receives only the fields that changed, so the receiver has to merge them into the current
   * filters.
   */
  mudar: (mudanca: Partial<FiltrosDoRelatorio>) => void
}

/**
 * Keeps the period in order by moving the other end along. With 2026-03 to 2026-04, choosing
 * 2026-06 as the start sends both ends as 2026-06. Comparing the strings is enough because
 * year-month text sorts by date.
 */
export function EscolhaDoRelatorio({
  id,
  escolher,
  filtros,
  mudar,
}: Props & { id: string; escolher: (id: string) => void }) {
  const { de, ate, agrupar } = filtros
  return (
    <div
      data-sem-aviso
      className="grid grid-cols-2 gap-x-3 gap-y-2.5 *:first:col-span-2 sm:flex sm:flex-wrap sm:*:first:w-72"
    >
      <CampoDeFiltro nome="Relatório">
        <Selecao value={id} aoEscolher={escolher} opcoes={RELATORIOS} />
      </CampoDeFiltro>
      <CampoDeFiltro nome="De">
        <CampoMes valor={de} aoMudar={de => mudar({ de, ...(de > ate && { ate: de }) })} />
      </CampoDeFiltro>
      <CampoDeFiltro nome="Até">
        <CampoMes valor={ate} aoMudar={ate => mudar({ ate, ...(ate < de && { de: ate }) })} />
      </CampoDeFiltro>
      {doCatalogo(id).agrupa && (
        <CampoDeFiltro nome="Agrupar por">
          <Selecao value={agrupar} aoEscolher={agrupar => mudar({ agrupar })} opcoes={ROTULOS_DOS_GRUPOS} />
        </CampoDeFiltro>
      )}
    </div>
  )
}

/**
 * These come first in the bar; the remaining fields follow in their usual order, without repeating
 * these.
 */
const A_VISTA: readonly CampoDoFiltro[] = ['empresa', 'posto', 'beneficio']

/**
 * Each entry holds the field, its label, the text when off and the text when on. A list stands in
 * for a checkbox: the field's own name is the single option's id, and an empty id means false.
 */
const LIGAVEIS = [
  ['divergencia', 'Divergência', 'Com ou sem', 'Só com divergência'],
  ['incluirNaoPagos', 'Pedidos', 'Só os aprovados', 'Também os não aprovados'],
] as const

export function FiltrosDosRelatorios({
  filtros,
  mudar,
  opcoes,
}: Props & { opcoes: Record<CampoDoFiltro, OpcaoDeFiltro[]> }) {
  const { busca, movimento, divergencia, incluirNaoPagos } = filtros
  return (
    <FiltrosDaLista
      busca={<CaixaDeBusca valor={busca} aoMudar={busca => mudar({ busca })} placeholder="Buscar por nome ou CPF…" />}
      filtros={[...A_VISTA, ...CAMPOS_DO_FILTRO.filter(campo => !A_VISTA.includes(campo))].map(campo => ({
        rotulo: ROTULOS_DOS_GRUPOS[campo],
        valor: filtros[campo],
        opcoes: opcoes[campo],
        // `campo` is a computed key, so one handler serves all the fields and changes just its
        // own.
        aoMudar: id => mudar({ [campo]: id }),
      }))}
      maisEmUso={!!movimento || divergencia || incluirNaoPagos}
      aoLimpar={() => mudar(SEM_FILTROS)}
      mais={
        <>
          <ListaDoFiltro
            rotulo="Admitidos e desligados"
            valor={movimento}
            opcoes={MOVIMENTOS}
            aoMudar={id => mudar({ movimento: id as typeof movimento })}
          />
          {LIGAVEIS.map(([campo, rotulo, desligado, ligado]) => (
            <ListaDoFiltro
              key={campo}
              rotulo={rotulo}
              todos={desligado}
              valor={filtros[campo] ? campo : ''}
              opcoes={{ [campo]: ligado }}
              aoMudar={id => mudar({ [campo]: !!id })}
            />
          ))}
        </>
      }
    />
  )
}
