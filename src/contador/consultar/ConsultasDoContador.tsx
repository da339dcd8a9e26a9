/*
 * Lets the accountant query one month of invoices, payables or payroll and export what is shown.
 * Month and subject come from the URL filters, go to the server function together with org and
 * company, and the tables that return are drawn without knowing their columns beforehand. A change
 * of tab goes back through the filters, so the choice stays in the address.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { mesBr } from '@/data/calendario/textos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { palavras } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useArea } from '../entrar/area'
import { BarraDeFiltros } from '../pecas/BarraDeFiltros'
import { filtroDaCompetencia } from '../pecas/filtroDaCompetencia'
import { TelaDaCentral, VazioDaCentral } from '../pecas/TelaDaCentral'
import { useFiltrosDaUrl } from '../pecas/useFiltrosDaUrl'
import { ConsultaExportavel } from './ConsultaExportavel'
import type { TabelaDaConsulta } from './consultas'

const consultar = noServidor<typeof import('./servidor/contabilConsultar.funcao')>('contabilConsultar')

/**
 * `valor` serves both as the tab name in the URL and as the subject sent to the server, so
 * renaming one changes both.
 */
const ASSUNTOS = [
  { valor: 'faturas', rotulo: 'Faturas' },
  { valor: 'despesas', rotulo: 'Contas a pagar' },
  { valor: 'folha', rotulo: 'Folha' },
] as const

/** As datas chegam como se leem, com o dia na frente. */
const paraOrdenar = (valor: string | number | undefined) =>
  typeof valor === 'string' ? valor.replace(/^(\d\d)\/(\d\d)\/(\d{4})$/, '$3-$2-$1') : valor

function Tabela({ titulo, linhas, competencia }: TabelaDaConsulta & { competencia: string }) {
  // An empty table has no first row to take columns from, so it ends here with a message, and no
  // export buttons appear.
  if (!linhas[0])
    return <VazioDaCentral titulo={`${titulo}: nada em ${mesBr(competencia)}`}>Escolha outro mês.</VazioDaCentral>
  // Columns follow the fields of the first row, so rows are expected to share the same ones. The
  // type of the first value also decides the whole column: a number there means centavos, aligned
  // right and formatted as money, with the later `render` overriding the plain one.
  const colunas = Object.entries(linhas[0]).map(
    ([campo, amostra]): Coluna<number> => ({
      key: campo,
      header: campo,
      sortable: true,
      // Sorting uses a converted copy while the cell keeps the original text. "05/03/2024" becomes
      // "2024-03-05" and falls after "31/12/2023", which plain text order would put last. Text
      // that isn't a full date stays as it is, and numbers sort as numbers.
      accessor: i => paraOrdenar(linhas[i]![campo]),
      render: i => <span className="whitespace-normal">{linhas[i]![campo]}</span>,
      ...(typeof amostra === 'number' && { align: 'right', render: i => formatarCentavos(Number(linhas[i]![campo])) }),
    }),
  )
  // The table receives row indexes instead of rows, because the rows carry no id; the index as a
  // string serves as the row id.
  return (
    <section aria-label={titulo} className="flex flex-col gap-2">
      <div>
        <CartaoTitulo>{titulo}</CartaoTitulo>
        <DataTable columns={colunas} data={[...linhas.keys()]} getRowId={String} pageSize={50} />
      </div>
      <ConsultaExportavel
        linhas={linhas}
        titulo={`${titulo} — ${mesBr(competencia)}`}
        nome={[...palavras(titulo), competencia].join('-')}
      />
    </section>
  )
}

export function ConsultasDoContador() {
  const { orgId, empresaId, vinculo, sinalDeReler } = useArea()
  const daUrl = useFiltrosDaUrl('consultas', vinculo.empresas)
  const { competencia, barra } = filtroDaCompetencia(daUrl.filtros)
  // A missing or unknown tab in the URL falls back to "faturas", so the server gets one of the
  // three known subjects.
  const assunto = ASSUNTOS.find(({ valor }) => valor === daUrl.filtros.aba)?.valor ?? 'faturas'
  const pedido = { orgId, empresaId, competencia, assunto }
  // The key is a string because `pedido` is a new object on each render and would differ by
  // reference. sinalDeReler is part of the key but not of the request: when it changes, the same
  // query gets a new key.
  const { atual } = useLeitura(JSON.stringify([pedido, sinalDeReler]), () => consultar(pedido))
  // No `atual` yet means the skeleton; after that, an error goes to the screen frame, and a notice
  // can appear along with the tables.
  return (
    <TelaDaCentral tela="consultas" erro={atual?.erro ? mensagemDeErro(atual.erro, 'fazer a consulta') : null}>
      <BarraDeFiltros {...daUrl} {...barra} />
      <Segmentos
        rotulo="O que consultar"
        valor={assunto}
        opcoes={ASSUNTOS}
        aoMudar={aba => daUrl.mudar({ ...daUrl.filtros, aba })}
      />
      {!atual && <Esqueleto linhas={6} altura="h-10" />}
      {atual?.valor?.aviso && <Aviso gravidade="info">{atual.valor.aviso}</Aviso>}
      {atual?.valor?.tabelas.map(tabela => (
        <Tabela key={tabela.titulo} {...tabela} competencia={competencia} />
      ))}
    </TelaDaCentral>
  )
}
