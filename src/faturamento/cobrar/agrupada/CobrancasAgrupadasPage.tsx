/*
 * Lists the grouped charges of the companies the user may see, with search, a cut by outstanding
 * balance, and windows for creating one or opening its detail. The whole collection is read and
 * narrowed in memory, and the table shows the result. Search, cut and open charge go through
 * shared screen hooks or the address, whereas the joining window is local state. The balances come
 * from each charge's stored summary, without reading the invoices.
 */
import { Layers } from 'lucide-react'
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { textoCasa } from '@/data/ui/listas/busca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { BarraFiltros } from '@/data/ui/listas/filtros'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { useCadastrosDaCobranca } from '../useCadastrosDaCobranca'
import { DetalheDaCobrancaAgrupada } from './DetalheDaCobrancaAgrupada'
import { JuntarFaturas } from './JuntarFaturas'
import { SeloDaCobranca } from './SeloDaCobranca'
import { estadoPeloResumo, numeroDaLinha, saldoPeloResumo } from './situacaoDaCobranca'
import type { CobrancaAgrupada } from './tipos'

const RECORTES = { abertas: 'A receber', todas: 'Todas' }

/**
 * An undone charge owes nothing as a charge, whatever its summary says, so it shows zero under
 * Falta and is left out of A receber.
 */
const saldoDe = (cobranca: CobrancaAgrupada) => (cobranca.status === 'ativa' ? saldoPeloResumo(cobranca) : 0)

/**
 * Three outcomes: no attempt recorded, the last one succeeded, or the last one failed. Just the
 * latest attempt counts, so a failure after a success reads as Falhou.
 */
function textoDoEnvio({ ultimoEnvio }: CobrancaAgrupada): string {
  if (!ultimoEnvio) return 'Não enviada'
  return `${ultimoEnvio.ok ? 'Enviada' : 'Falhou'} em ${diaBr(ultimoEnvio.em)}`
}

export function CobrancasAgrupadasPage() {
  const { ator } = useAuth()
  const { pertenceEmpresa } = useEmpresa()
  const { nomeDoCliente, nomeDaEmpresa, hoje } = useCadastrosDaCobranca()
  const { data, carregando, erro } = useCollection('cobrancas_agrupadas')
  const [parametros, trocarParametros] = useParametrosDaUrl()
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  const [recorte, setRecorte] = useVistaDaTela('ver', RECORTES)
  const [juntando, setJuntando] = useState(false)
  const aberta = parametros.get('cobranca')
  // Called without an id it closes the detail, since an empty value leaves aberta falsy. It also
  // serves as aoCriar for JuntarFaturas, which is why a charge opens as soon as it is created.
  const abrir = (cobranca = '') => trocarParametros(comParametros({ cobranca }), { replace: true })
  // Feeds both the search and the line under the charge number, so any invoice number the user
  // sees can also be searched.
  const numerosDe = (cobranca: CobrancaAgrupada) => cobranca.faturas.map(numeroDaLinha).join(', ')
  // The company test applies in both cuts; Todas lifts just the balance condition, letting paid
  // and undone charges in. The sort works on the array made by the filters, so the data from the
  // hook keeps its order. Numbers are compared as text, highest first.
  const visiveis = data
    .filter(uma => pertenceEmpresa(uma.empresaId) && (recorte === 'todas' || saldoDe(uma) > 0))
    .filter(uma => textoCasa(busca, uma.numero, nomeDoCliente(uma.pagadorClienteId), numerosDe(uma)))
    .sort((a, b) => b.numero.localeCompare(a.numero))

  const colunas: Coluna<CobrancaAgrupada>[] = [
    {
      key: 'numero',
      header: 'Cobrança',
      render: uma => <ComApoio apoio={[`Faturas ${numerosDe(uma)}`]}>{uma.numero}</ComApoio>,
    },
    {
      key: 'pagador',
      header: 'Quem paga',
      render: uma => <ComApoio apoio={[nomeDaEmpresa(uma.empresaId)]}>{nomeDoCliente(uma.pagadorClienteId)}</ComApoio>,
    },
    {
      key: 'vencimento',
      header: 'Vencimento',
      sortable: true,
      // Sorting uses the stored date, while the cell shows it in Brazilian form; day-first text
      // would put 02/12 before 10/01.
      accessor: uma => uma.vencimento,
      render: uma => diaBr(uma.vencimento),
    },
    { key: 'total', header: 'Total', align: 'right', render: uma => formatarCentavos(uma.totalCentavos) },
    {
      key: 'saldo',
      header: 'Falta',
      align: 'right',
      sortable: true,
      accessor: saldoDe,
      // The same saldoDe serves the sort and the cell: the accessor hands over cents as a number,
      // and formatting happens just for display.
      render: uma => formatarCentavos(saldoDe(uma)),
    },
    { key: 'envio', header: 'Envio', render: textoDoEnvio },
    { key: 'estado', header: 'Situação', render: uma => <SeloDaCobranca estado={estadoPeloResumo(uma, hoje)} /> },
  ]

  // The error comes before the loading state and the table, so a failed reading does not look like
  // an empty list. The empty message depends on the search, because suggesting Juntar faturas
  // makes sense when no search term hid the rows. The joining button needs the editar permission.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Cobranças agrupadas"
        subtitulo="Várias faturas de um pagador, com um vencimento e um Pix."
        acoes={
          ator &&
          atorPode(ator, 'editar') && (
            <Botao icone={<Layers aria-hidden size={16} />} onClick={() => setJuntando(true)}>
              Juntar faturas
            </Botao>
          )
        }
      />
      <BarraFiltros
        busca={busca}
        aoBuscar={texto => filtrar({ busca: texto })}
        placeholder="Cobrança, pagador ou fatura"
      >
        <Segmentos rotulo="Situação" valor={recorte} opcoes={RECORTES} aoMudar={setRecorte} />
      </BarraFiltros>
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as cobranças')} />
      ) : carregando ? (
        <Esqueleto linhas={5} altura="h-12" />
      ) : (
        <DataTable
          noEndereco
          columns={colunas}
          data={visiveis}
          getRowId={({ id }) => id}
          aoAbrir={({ id }) => abrir(id)}
          emptyMessage={
            busca
              ? 'Nenhuma cobrança com essa busca.'
              : 'Nenhuma cobrança aqui. Use "Juntar faturas" para cobrar de uma vez quem tem várias em aberto.'
          }
        />
      )}
      {juntando && <JuntarFaturas aoCriar={abrir} aoFechar={() => setJuntando(false)} />}
      {aberta && <DetalheDaCobrancaAgrupada id={aberta} aoFechar={() => abrir()} />}
    </Pagina>
  )
}
