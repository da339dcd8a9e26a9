/*
 * Shows the payroll of the month for a group, with totals on top and one row per company. The sums
 * arrive ready in the summary; this code only formats them and reports which company was opened.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarCnpj } from '@/data/texto/documento'
import { Selo } from '@/data/ui/avisos/Selo'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import type { EmpresaNoResumo, ResumoDaFolhaDoGrupo } from '../folhaDoGrupo'

/**
 * Makes a right-aligned column that shows a dash while the company has not closed, so an open
 * payroll is not mistaken for one worth zero. The satisfies keeps 'right' as a literal; inferred
 * as plain string, it would not fit Coluna.
 */
const seFechada = (key: string, header: string, valor: (empresa: EmpresaNoResumo) => string | number) =>
  ({ key, header, align: 'right', render: e => (e.fechada ? valor(e) : '—') }) satisfies Coluna<EmpresaNoResumo>

/**
 * Lives outside the component, so the table gets the same array on every render.
 */
const COLUNAS: Coluna<EmpresaNoResumo>[] = [
  {
    key: 'nome',
    header: 'Empresa',
    render: ({ nome, cnpj }) => <ComApoio apoio={[formatarCnpj(cnpj)]}>{nome}</ComApoio>,
  },
  {
    key: 'situacao',
    header: 'Folha',
    render: ({ fechadaEm }) =>
      fechadaEm ? <Selo tom="ok">Fechada em {dataHoraBr(fechadaEm)}</Selo> : <Selo>Não fechada</Selo>,
  },
  seFechada('pessoas', 'Pessoas', e => e.pessoas),
  seFechada('liquido', 'Líquido', e => formatarCentavos(e.liquidoCentavos)),
  seFechada('custo', 'Custo', e => formatarCentavos(e.custoCentavos)),
]

/**
 * Rows are identified by the company id, which is also what goes back to the page on opening.
 */
export const FolhaDoGrupo = ({ resumo, aoAbrir }: { resumo: ResumoDaFolhaDoGrupo; aoAbrir: (id: string) => void }) => (
  <>
    <Indicadores
      itens={[
        { rotulo: 'Empresas fechadas', valor: `${resumo.fechadas} de ${resumo.empresas.length}` },
        { rotulo: 'Pessoas', valor: resumo.pessoas },
        { rotulo: 'Líquido', valor: formatarCentavos(resumo.liquidoCentavos) },
        { rotulo: 'Custo total', valor: formatarCentavos(resumo.custoCentavos) },
      ]}
    />
    <DataTable
      columns={COLUNAS}
      data={resumo.empresas}
      getRowId={empresa => empresa.empresaId}
      aoAbrir={empresa => aoAbrir(empresa.empresaId)}
      emptyMessage="Nenhuma empresa com CNPJ. Cadastre o CNPJ em Administração → Empresas."
    />
  </>
)
