/*
 * Shows the documents as a list beside the one that is open. The id in the portal's route decides
 * both the highlighted row and what DocumentoAberto draws, so choosing a row is just a navigation.
 * useDocumentosComReserva supplies the data for the two columns, and may say that it is giving a
 * reduced reserve. Published documents and signature requests are merged into one list for
 * searching, but stay apart when an id has to be resolved.
 */
import { CalendarHeart, Clock, FileText, type LucideIcon, PenLine, Wallet } from 'lucide-react'
import { useState } from 'react'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { EsqueletoDoPortal, EstadoDaParte, VazioDoPortal } from '../moldura/blocos/estados'
import { AvisoDoPortal, BotaoDoPortal, GrupoDeLinhas, SecaoDoPortal, SeloDoPortal } from '../moldura/blocos/kit'
import { CampoDeBusca, FiltroDeOpcoes, LinhaDaLista } from '../moldura/blocos/listas'
import { usePortal } from '../moldura/contexto'
import { diaEmPalavras } from '../moldura/datasEmPalavras'
import type { ItemPublicado } from '../moldura/itemPublicado'
import { DocumentoNaoAchado } from './DocumentoNaoAchado'
import { chaveDaAssinatura, type GrupoDeDocumentos, itensDosDocumentos } from './itensDosDocumentos'
import { PapeisQueFaltam } from './PapeisQueFaltam'
import { PedidoDeAssinatura } from './PedidoDeAssinatura'
import type { DocumentoParaAssinar, DocumentosNoPortal } from './servidor/documentos'
import { useDocumentosComReserva } from './useDocumentosComReserva'
import { VisorDoContracheque } from './VisorDoContracheque'
import { VisorDoDocumentoPublicado } from './VisorDoDocumentoPublicado'

/**
 * The Record type requires an icon for each group, so a group added elsewhere does not compile
 * until it has one.
 */
const ICONES: Readonly<Record<GrupoDeDocumentos, LucideIcon>> = {
  pagamento: Wallet,
  ponto: Clock,
  ferias: CalendarHeart,
  assinar: PenLine,
  tudo: FileText,
}

/**
 * 'voce' is no group: it cuts across them and picks the items that wait for the person.
 */
type Filtro = GrupoDeDocumentos | 'voce'
const FILTROS: readonly { id: Filtro; nome: string }[] = [
  { id: 'tudo', nome: 'Tudo' },
  { id: 'voce', nome: 'Falta você' },
  { id: 'pagamento', nome: 'Pagamento' },
  { id: 'ponto', nome: 'Ponto' },
  { id: 'ferias', nome: 'Férias' },
  { id: 'assinar', nome: 'Assinar' },
]

/**
 * The search field appears above this number: six items do without it, seven bring it in.
 */
const MUITOS = 6

/**
 * The filters live in this component's state, not in the route. They narrow the items on screen
 * and never trigger a read.
 */
function ListaDosDocumentos({ d, reserva }: { d: DocumentosNoPortal; reserva: boolean }) {
  const { id, hoje, ir } = usePortal()
  const [busca, setBusca] = useState('')
  const [filtro, setFiltro] = useState<Filtro>('tudo')
  const [ano, setAno] = useState('')
  const itens = itensDosDocumentos(d, hoje)
  // The field may be absent, which counts as no papers. Those in order are removed, so the section
  // above the list holds just what needs action.
  const papeis = (d.papeisDoCadastro ?? []).filter(({ situacao }) => situacao !== 'em_dia')
  // 'tudo' is also the name of a group, but as a filter it returns everything. An item of that
  // group has no filter of its own and is found under "Tudo" or, if it waits for the person, under
  // "Falta você".
  const doFiltro = (qual: Filtro) =>
    qual === 'tudo' ? itens : itens.filter(item => (qual === 'voce' ? item.faltaVoce : item.grupo === qual))
  // Counts ignore the search and the year, so they stay put while the person types. Empty choices
  // are dropped except "Tudo", and the bar needs more than two: if every item is in 'ponto' and
  // none awaits the person, "Tudo" and "Ponto" alone would select the same items, and no bar is
  // drawn.
  const opcoes = FILTROS.map(opcao => ({ ...opcao, n: doFiltro(opcao.id).length })).filter(
    ({ id: qual, n }) => qual === 'tudo' || n > 0,
  )
  // The first four characters of the date are the year: "2024-03-05" gives "2024". Undated items
  // add no year, repeats collapse in the Set, and the reverse puts the newest first. The select
  // appears from two years up.
  const anos = [...new Set(itens.map(({ data }) => data.slice(0, 4)).filter(Boolean))].sort().reverse()
  const achados = buscarEOrdenar(
    doFiltro(filtro).filter(({ data }) => data.startsWith(ano)),
    busca,
    ({ titulo }) => titulo,
    { extraDe: ({ palavras }) => palavras, manterOrdemSemBusca: true },
  )
  // Clears all three together: leaving one set could keep the list empty after the press.
  const mostrarTodos = () => {
    setBusca('')
    setFiltro('tudo')
    setAno('')
  }
  return (
    <>
      {reserva && <AvisoDoPortal>Mostrando só os documentos publicados. O resto volta em instantes.</AvisoDoPortal>}
      <PapeisQueFaltam papeis={papeis} />
      {itens.length ? (
        <SecaoDoPortal titulo={papeis.length ? 'O que a empresa mandou' : undefined}>
          {itens.length > MUITOS && <CampoDeBusca valor={busca} mudar={setBusca} rotulo="Buscar pelo nome" />}
          {opcoes.length > 2 && <FiltroDeOpcoes rotulo="Mostrar" valor={filtro} mudar={setFiltro} opcoes={opcoes} />}
          {anos.length > 1 && (
            <label className="flex items-center gap-2">
              <span className="text-sm text-slate-600">Ano</span>
              <select className="campo w-auto" value={ano} onChange={({ target }) => setAno(target.value)}>
                <option value="">Todos</option>
                {anos.map(um => (
                  <option key={um}>{um}</option>
                ))}
              </select>
            </label>
          )}
          <p role="status" className="text-sm text-slate-600">
            {pluralizar(achados.length, 'documento', 'documentos')}, do mais novo ao mais antigo
          </p>
          {achados.length ? (
            <GrupoDeLinhas rotulo="Documentos">
              {achados.map(({ chave, grupo, titulo, data, palavra, tom, faltaVoce }) => {
                // The capital letter matters: JSX would read a lowercase name as an HTML tag.
                const Icone = ICONES[grupo]
                // The key is encoded because it goes into a path and may hold characters such as
                // the colon of "assinar:". The same raw key is compared with the route's id to
                // mark the open row.
                return (
                  <LinhaDaLista
                    key={chave}
                    icone={<Icone />}
                    titulo={titulo}
                    apoio={data && diaEmPalavras(data, hoje)}
                    aoLado={<SeloDoPortal tom={tom}>{palavra}</SeloDoPortal>}
                    forte={faltaVoce}
                    atual={chave === id}
                    aoClicar={() => ir(`documentos/${encodeURIComponent(chave)}`)}
                  />
                )
              })}
            </GrupoDeLinhas>
          ) : (
            <VazioDoPortal
              titulo="Nenhum documento assim"
              texto="Mude a busca ou o filtro."
              acao={<BotaoDoPortal aoClicar={mostrarTodos}>Mostrar todos</BotaoDoPortal>}
            />
          )}
          {d.haMais && <p className="text-sm text-slate-600">Há documentos mais antigos. Para ver, peça ao RH.</p>}
        </SecaoDoPortal>
      ) : (
        <VazioDoPortal
          icone={<FileText />}
          titulo="O primeiro documento chega aqui"
          texto="Quando o RH publicar o contracheque ou o ponto, ele aparece nesta tela."
        />
      )}
    </>
  )
}

/**
 * In both lists null means that nothing has been loaded, which is different from an empty list:
 * the first leads to a placeholder, the second to "not found".
 */
interface PropsDoAberto {
  id: string
  lista: readonly ItemPublicado[] | null
  assinar: readonly DocumentoParaAssinar[] | null
}

function DocumentoAberto({ id, lista, assinar }: PropsDoAberto) {
  // The prefix marks a signature request, so its id is looked up among the requests and never
  // among the published documents.
  if (id.startsWith('assinar:')) {
    if (!assinar) return <EsqueletoDoPortal />
    // Compares the full key, prefix included, as built by the same function that the list's module
    // exports.
    const pedido = assinar.find(um => chaveDaAssinatura(um) === id)
    return pedido ? <PedidoDeAssinatura pedido={pedido} /> : <DocumentoNaoAchado />
  }
  // Without this wait, a link opened directly would show "not found" until the list arrived.
  if (!lista) return <EsqueletoDoPortal />
  // Published documents come first here; payslips have a viewer of their own, which also receives
  // the list, and the other collections share one.
  const item = lista.find(publicado => publicado.id === id)
  if (item)
    return item.colecao === 'contracheques' ? (
      <VisorDoContracheque id={id} lista={lista} />
    ) : (
      <VisorDoDocumentoPublicado id={id} item={item} />
    )
  // A request is also found by its bare id, without the prefix, once no published document has
  // claimed it.
  const pedido = assinar?.find(um => um.id === id)
  return pedido ? <PedidoDeAssinatura pedido={pedido} /> : <DocumentoNaoAchado />
}

/**
 * On narrow screens one column shows at a time: the list without an id, the document with one.
 * Wide screens show both. The key on DocumentoAberto mounts it afresh for each id, so an error or
 * a pending press on one document does not carry over to the next.
 */
export function TelaDosDocumentos() {
  const { id } = usePortal()
  const estado = useDocumentosComReserva()
  const { dados, reserva } = estado
  // Counts both kinds, treating absent requests as zero, so the hint to choose a document is not
  // shown beside an empty list.
  const temLista = !!dados && dados.publicados.length + (dados.paraAssinar?.length ?? 0) > 0
  return (
    <div className="flex flex-col gap-6 lg:grid lg:grid-cols-[22rem_minmax(0,1fr)] lg:items-start">
      <div className={juntarClasses('flex min-w-0 flex-col gap-4', id && 'max-lg:hidden')}>
        <CabecalhoDaTela titulo="Documentos" semFoco={!!id} />
        <EstadoDaParte estado={estado} oQue="os documentos" linhas={6}>
          {d => <ListaDosDocumentos d={d} reserva={reserva} />}
        </EstadoDaParte>
      </div>
      <div className={juntarClasses('flex min-w-0 flex-col gap-4', !id && 'max-lg:hidden')}>
        {id ? (
          <DocumentoAberto key={id} id={id} lista={dados?.publicados ?? null} assinar={dados?.paraAssinar ?? null} />
        ) : (
          temLista && <VazioDoPortal titulo="Escolha um documento" texto="Ele abre aqui, ao lado da lista." />
        )}
      </div>
    </div>
  )
}
