/*
 * Form fields shared by the filter bars: a searchable choice, a month picker and a pair of period
 * ends. Each field only shows the value it receives and reports the new one through `aoMudar`, so
 * the state stays with the caller. The period pair works in days or in months and keeps its two
 * ends in order.
 */
import type { Mes, Periodo } from '@/data/calendario/dias'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { CampoDeFiltro, estiloDoFiltro } from '@/data/ui/listas/filtros'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { diasDoPeriodo } from '../../periodo/buscasDoPeriodo'
import { mesesDosFiltros } from './filtros'

export const FILA_DE_FILTROS = 'grid grid-cols-2 items-end gap-3 sm:flex sm:flex-wrap sm:[&>:has(>label)]:w-36'

interface PropsDaEscolha<V extends string> {
  nome: string
  valor: V
  opcoes: readonly (readonly [valor: string, rotulo: string])[]
  aoMudar: (valor: V) => void
  className?: string
}

/**
 * The option ids are typed as plain strings and cast to `V` on choice, so the caller must pass
 * only ids that belong to `V`. Labels get a capital first letter here: 'mês' is shown as 'Mês'.
 */
export const Escolha = <V extends string>({ nome, valor, opcoes, aoMudar, className }: PropsDaEscolha<V>) => (
  <CampoDeFiltro nome={nome} className={className}>
    <SelecaoComBusca
      value={valor}
      ordenar={false}
      className={estiloDoFiltro}
      aoEscolher={valor => aoMudar(valor as V)}
      opcoes={opcoes.map(([id, rotulo]) => ({ id, nome: rotulo.charAt(0).toUpperCase() + rotulo.slice(1) }))}
    />
  </CampoDeFiltro>
)

export const EscolhaDoMes = ({ nome, valor, aoMudar }: Omit<PropsDaEscolha<Mes>, 'opcoes'>) => (
  <CampoDeFiltro nome={nome}>
    <CampoMes valor={valor} aoMudar={aoMudar} className={estiloDoFiltro} />
  </CampoDeFiltro>
)

interface PropsDoPeriodo {
  periodo: Periodo
  emDias?: boolean
  aoMudar: (periodo: Periodo) => void
}

/** A ponta que passa da outra leva a outra junto. */
export function CamposDoPeriodo({ periodo, emDias, aoMudar }: PropsDoPeriodo) {
  // In months, any day part is cut off, so a period that came with days still fits the month
  // picker.
  const { de, ate } = (emDias ? diasDoPeriodo : mesesDosFiltros)(periodo)
  // ISO text of equal length sorts in date order, so `sort()` finds the later or earlier end. With
  // 2025-04 to 2025-06, moving the start to 2025-08 gives 2025-08 to 2025-08, and moving the end
  // to 2025-02 gives 2025-02 to 2025-02.
  const pontas = [
    { nome: 'De', valor: de, aoMudar: (novo: string) => aoMudar({ de: novo, ate: [novo, ate].sort()[1]! }) },
    { nome: 'Até', valor: ate, aoMudar: (novo: string) => aoMudar({ de: [de, novo].sort()[0]!, ate: novo }) },
  ]
  return pontas.map(ponta =>
    emDias ? (
      <CampoDeFiltro key={ponta.nome} nome={ponta.nome}>
        <CampoData value={ponta.valor} aoCompletar={dia => dia && ponta.aoMudar(dia)} />
      </CampoDeFiltro>
    ) : (
      <EscolhaDoMes key={ponta.nome} {...ponta} />
    ),
  )
}
