/*
 * Shows the published accountant values of one organization as a searchable table. The environment
 * hook supplies the organization, companies and links; the values, the contracts and the chart of
 * accounts are read separately and must have arrived before a row is built. The rows are then
 * filtered and sorted in memory, using the same label and scope helpers that the columns render,
 * so a search matches the text the user sees. The small column components work out the validity
 * and the source of a single value.
 */
import { onde } from '@nuvem/cliente/banco'
import { ExternalLink } from 'lucide-react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { eChaveDeDePara } from '@/data/contador/dePara'
import { VALORES, type ValorDoContador } from '@/data/contador/valorDoContador'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { corDoTexto } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { textoCasa } from '@/data/ui/listas/busca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { BarraFiltros } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { usePlanoDeContas } from '@/financeiro/plano/usePlanoDeContas'
import { useCentralDoAmbiente } from '../ativar/centralDoAmbiente'
import { nomeDoContador } from '../convidar/vinculo'
import { useLeituraDaCentral } from '../pecas/leituras'
import { LinkDaFonte } from '../pecas/TelaDaCentral'
import { chavesDoDePara, type DeParaDaConta } from '../valores/dePara'
import { valorPorExtenso } from '../valores/textosDoValor'
import { rotuloDaChave } from './rotuloDaChave'
import { autoriaDaPublicacao, SITUACOES_DA_VIGENCIA, situacaoDaVigencia } from './valorPublicado'

/**
 * Pairs every situation that situacaoDaVigencia can return with a tone of corDoTexto. A new
 * situation needs an entry here as well, or the lookup in the validity column has no colour for
 * it.
 */
const TONS = { valendo: 'ok', ilegivel: 'atencao', futura: 'neutro', encerrada: 'neutro' } as const

/**
 * A missing start or end is dropped before the join, so a value with no end shows just its first
 * day, without a dangling " até ".
 */
function ColunaDaVigencia({ valor }: { valor: ValorDoContador }) {
  const situacao = situacaoDaVigencia(valor, hoje())
  return (
    <>
      {[valor.vigencia?.inicio, valor.vigencia?.fim].filter(Boolean).map(diaBr).join(' até ')}
      <div className={`text-xs ${corDoTexto[TONS[situacao]]}`}>{SITUACOES_DA_VIGENCIA[situacao]}</div>
    </>
  )
}

function ColunaDaFonte({ valor: { fonte, justificativa } }: { valor: ValorDoContador }) {
  const site = /^https?:\/\/(?:www\.)?([^/?#]+)/i.exec(fonte?.url ?? '')?.[1]
  // Without a usable link the justification takes its place, cut at 160 characters so that one
  // long text does not stretch the row.
  if (!fonte || !site)
    return (
      <span className="text-xs whitespace-normal text-slate-600">
        {justificativa ? `Sem link — justificativa: “${justificativa.slice(0, 160)}”` : 'Sem fonte informada'}
      </span>
    )
  return (
    <ComApoio apoio={[fonte.consultadoEm && `consultada em ${diaBr(fonte.consultadoEm)}`]}>
      <LinkDaFonte url={fonte.url}>
        {site} <ExternalLink aria-hidden size={12} className="inline" />
      </LinkDaFonte>
    </ComApoio>
  )
}

/**
 * A de-para key shows the office's own account when one is filled in. A null value or an empty
 * account falls through to valorPorExtenso, as do the other keys.
 */
const textoDoValor = ({ chave, valor, unidade }: ValorDoContador): string =>
  (eChaveDeDePara(chave) && (valor as DeParaDaConta | null)?.conta_do_escritorio) || valorPorExtenso(valor, unidade)

export function ValoresPublicados() {
  const { orgId, empresas, vinculos, semVinculos, tentarEmpresas } = useCentralDoAmbiente()
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  // The database narrows by situation; the typed search is applied later, over the rows already
  // read.
  const publicados = onde('situacao', '==', 'publicado')
  const { dados, carregando, erro } = useLeituraDaCentral<ValorDoContador>(orgId, VALORES, 'ler os valores', publicados)
  const contratos = useCollection('contratos')
  const plano = usePlanoDeContas()
  const dePara = chavesDoDePara(plano.categorias)
  // The early returns come after the last hook because React needs the same hooks in the same
  // order on every render. The error is tested before loading, so a failed read is reported even
  // while the other reads are pending.
  if (erro) return <ErroComTentar mensagem={erro} aoTentar={tentarEmpresas} />
  if (carregando || contratos.carregando || plano.carregando) return <Esqueleto linhas={5} altura="h-12" />

  const nomes = new Map(vinculos.map(um => [um.uid, nomeDoContador(um)]))
  const rotulo = ({ chave }: ValorDoContador) => rotuloDaChave(chave, dePara)
  // Lists whom the value applies to: the company, then the contract or service when the scope is
  // one of those. Entries that do not apply are false or undefined, which is why the search
  // filters them out. A contract that is not in the list appears by its id.
  const paraQuem = ({ empresaId, escopo: { tipo, id } }: ValorDoContador) => [
    empresas.find(empresa => empresa.id === empresaId)?.nome,
    tipo === 'contrato' && `Só o contrato ${contratos.data.find(um => um.id === id)?.numero ?? id}`,
    tipo === 'servico' && `Só o serviço ${id}`,
  ]
  // Gives 0 or 1 so that the subtraction in the sort puts de-para keys last: an ordinary key
  // against a de-para one is 0 - 1 = -1 and comes first.
  const doPlano = ({ chave }: ValorDoContador) => Number(eChaveDeDePara(chave))
  // The filter returns a new array, so sorting in place leaves the collection's own data alone.
  // Rows with the same label are ordered by seq, highest first.
  const linhas = dados
    .filter(um => textoCasa(busca, rotulo(um), ...paraQuem(um).filter(Boolean)))
    .sort((a, b) => doPlano(a) - doPlano(b) || compararTexto(rotulo(a), rotulo(b)) || b.seq - a.seq)
  const colunas: Coluna<ValorDoContador>[] = [
    { key: 'chave', header: 'Informação', render: um => <ComApoio apoio={paraQuem(um)}>{rotulo(um)}</ComApoio> },
    { key: 'valor', header: 'Valor', accessor: textoDoValor },
    { key: 'vigencia', header: 'Vigência', render: um => <ColunaDaVigencia valor={um} /> },
    { key: 'fonte', header: 'Fonte', render: um => <ColunaDaFonte valor={um} /> },
  ]
  // The author's name is looked up in the map built from the links, so the column is left out when
  // semVinculos is set.
  if (!semVinculos)
    colunas.push({
      key: 'autoria',
      header: 'Quem publicou',
      render: um => <ComApoio apoio={[autoriaDaPublicacao(um, nomes)]} />,
    })
  // The empty message looks at the values read, not at the filtered rows, to tell a search with no
  // match from an accountant who has published nothing.
  return (
    <>
      <BarraFiltros
        busca={busca}
        aoBuscar={texto => filtrar({ busca: texto })}
        placeholder="Buscar informação, empresa ou contrato"
      />
      <DataTable
        noEndereco
        columns={colunas}
        data={linhas}
        pageSize={50}
        getRowId={({ id }) => id}
        emptyMessage={dados.length ? 'Nenhum valor com esta busca.' : 'O contador ainda não publicou nenhum valor.'}
      />
    </>
  )
}
