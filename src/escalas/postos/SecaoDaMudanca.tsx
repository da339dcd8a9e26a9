/*
 * Asks from which day a change to a posto counts, reminding the user of what held before. oQueEra
 * turns the changed fields into a phrase taken from the form as it was on opening; SecaoDaMudanca
 * hands it to DesdeQuando, whose answer goes back through aoMudar.
 */
import type { ReactNode } from 'react'
import type { Cliente } from '@/cadastro/tipos'
import { DesdeQuando } from '@/data/ui/formulario/DesdeQuando'
import type { RespostaDesdeQuando } from '@/data/ui/formulario/respostaDesdeQuando'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { Contrato } from '@/faturamento/tipos'
import { type FormularioDoPosto, lugarDoPosto } from './formularioDoPosto'
import type { CampoComData } from './mudancaComData'

interface Props {
  campos: readonly CampoComData[]
  aoAbrir: FormularioDoPosto
  clientes: readonly Cliente[]
  contratos: readonly Contrato[]
  valor: RespostaDesdeQuando
  aoMudar: (valor: RespostaDesdeQuando) => void
  error?: ReactNode
  /** O que a mudança deixa por acertar. */
  children?: ReactNode
}

function oQueEra({ campos, aoAbrir, clientes, contratos }: Props): string {
  // The parts come out in the reverse of the key order of the object lugarDoPosto returns, so
  // reordering those keys would reorder this text. Blank parts are dropped before the slash is
  // added.
  const lugar = Object.values(lugarDoPosto(aoAbrir)).toReversed().filter(Boolean).join('/')
  const eram: Record<CampoComData, string | undefined> = {
    clienteId: clientes.find(({ id }) => id === aoAbrir.clienteId)?.nome,
    contratoId: `contrato ${contratos.find(({ id }) => id === aoAbrir.contratoId)?.numero ?? 'anterior'}`,
    status: `posto ${aoAbrir.status.toLowerCase()}`,
    uf: lugar,
    municipio: lugar,
    fechaNoFeriado: aoAbrir.fechaNoFeriado ? 'fecha nos feriados' : 'não fecha nos feriados',
    convencoes: 'a convenção anterior',
  }
  // Changing uf and municipio together gives the same place twice, and the Set keeps it once. A
  // client missing from the list reads 'o anterior'.
  return [...new Set(campos.map(campo => eram[campo] ?? 'o anterior'))].join(', ')
}

export const SecaoDaMudanca = (props: Props) => (
  <SecaoDoFormulario
    id="mudanca"
    titulo="O que mudou no posto"
    descricao="A folha, o ponto e a medição contam cada dia com o que valia nele."
  >
    <DesdeQuando valor={props.valor} aoMudar={props.aoMudar} valia={oQueEra(props)} error={props.error} />
    {props.children}
  </SecaoDoFormulario>
)
