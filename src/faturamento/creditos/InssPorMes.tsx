/*
 * Compares, by company and month of issue, the INSS credit expected from the invoices with the one
 * confirmed by the Receita. The invoices are added up into a map, the closing events into another,
 * and both are joined under the same 'empresa|mês' keys before becoming table rows. A user limited
 * to some clients gets no comparison: the events are not read, and the rows show the forecast
 * alone.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { creditosConfirmadosPelaReceita, juntarCreditos } from '@/esocial/reinf/conferencia'
import { COLECOES_DA_REINF, type EventoReinf } from '@/esocial/reinf/tipos'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { limitesDe } from '@/sessao/permissoes/limites'
import type { Contrato, Fatura } from '../tipos'
import { creditosDoInssPorEmpresaEMes } from './resumoDosCreditos'

interface Linha {
  /**
   * Company id and month joined by '|', such as 'e|2026-11'. It is split again when the rows are
   * built and also serves as the row id.
   */
  chave: string
  mes: Mes
  empresa: string
  nasFaturas: number
  /**
   * The value after joining, which may come from the Receita; nasFaturas keeps the sum of the
   * invoices beside it for comparison.
   */
  credito: number
  confirmado: boolean
}

/**
 * Confirmation is tested first, because equal amounts prove nothing in a month the Receita has not
 * confirmed. A confirmed 500_00 against 110_00 on the invoices gets the attention badge.
 */
function situacao({ confirmado, credito, nasFaturas }: Linha) {
  if (!confirmado) return <Selo>Previsto pelas faturas</Selo>
  if (credito === nasFaturas) return <Selo tom="ok">Confirmado pela Receita</Selo>
  return <Selo tom="atencao">A Receita confirmou outro valor</Selo>
}

const COLUNAS: Coluna<Linha>[] = [
  { key: 'mes', header: 'Mês da emissão', render: ({ mes }) => mesBr(mes) },
  { key: 'empresa', header: 'Empresa', accessor: ({ empresa }) => empresa, cede: { peso: 1, minimoPx: 160 } },
  { key: 'faturas', header: 'Nas faturas', align: 'right', render: ({ nasFaturas }) => formatarCentavos(nasFaturas) },
  { key: 'credito', header: 'Crédito do mês', align: 'right', render: ({ credito }) => formatarCentavos(credito) },
  { key: 'situacao', header: 'Situação', render: situacao },
]

interface Props {
  faturas: readonly Fatura[]
  contratos: readonly Contrato[]
  /** O primeiro mês de que as faturas foram lidas. */
  desde: Mes
}

export function InssPorMes({ faturas, contratos, desde }: Props) {
  const { empresasVisiveis, pertenceEmpresa } = useEmpresa()
  const { ator } = useAuth()
  // O que a Receita confirma é o da empresa inteira: ao lado das faturas de uns clientes, pareceria uma diferença.
  const soAlguns = !!ator && limitesDe(ator).clientes.length > 0
  // Hooks can't be called conditionally, so a limited user reads semColecao instead of skipping
  // the call.
  const fechamentos = useCollection<EventoReinf>(
    soAlguns ? semColecao : COLECOES_DA_REINF.eventos,
    onde('tipo', '==', 'R-2099'),
  )
  // Must stay above the early returns, so that the hooks run in the same order on each render.
  const previstos = useMemo(() => creditosDoInssPorEmpresaEMes(faturas, mapaPorId(contratos)), [faturas, contratos])
  // Drawing rows before the events arrive would label confirmed months as mere forecasts.
  if (fechamentos.carregando) return <Esqueleto linhas={6} altura="h-9" />
  if (fechamentos.erro)
    return <ErroComTentar mensagem="Não consegui ler o que a Receita confirmou. Recarregue a página." />

  const { mapa, confirmadas } = juntarCreditos(previstos, creditosConfirmadosPelaReceita(fechamentos.data))
  const empresas = mapaPorId(empresasVisiveis)
  // Returning [] from flatMap drops the entry, so filtering and mapping happen in one pass.
  const linhas = [...mapa].flatMap(([chave, credito]): Linha | [] => {
    const [empresaId = '', mes = ''] = chave.split('|')
    // Months before desde go away because their invoices were not fully read, and a confirmed
    // credit would look like a mismatch. Text comparison works for 'YYYY-MM', and an empty desde
    // drops nothing.
    if (!pertenceEmpresa(empresaId) || mes < desde) return []
    const empresa = empresas.get(empresaId)?.nome ?? '—'
    // A month known only to the Receita has no invoice sum, so it counts as 0 and shows as a
    // different value unless the credit is 0 too.
    return { chave, mes, empresa, credito, nasFaturas: previstos.get(chave) ?? 0, confirmado: confirmadas.has(chave) }
  })
  return (
    <>
      <p className="max-w-3xl text-sm text-slate-600">
        O INSS retido chega à DCTFWeb pela EFD-Reinf, por empresa e pelo mês em que a nota saiu.{' '}
        {soAlguns
          ? 'Aqui está só o dos clientes que você vê, e por isso não se compara com o que a Receita confirmou.'
          : 'Fechado o mês na Receita, vale o valor que ela devolveu.'}
      </p>
      <DataTable
        columns={COLUNAS}
        data={linhas.sort((a, b) => compararTexto(b.mes, a.mes) || compararTexto(a.empresa, b.empresa))}
        getRowId={({ chave }) => chave}
        emptyMessage="Nenhuma fatura emitida com INSS retido."
      />
    </>
  )
}
