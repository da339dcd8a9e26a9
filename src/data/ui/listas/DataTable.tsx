import { ArrowDown, ArrowUp, ChevronLeft, ChevronRight, ChevronsUpDown } from 'lucide-react'
import {
  Fragment,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { juntarClasses } from '../../texto/basico'
import { comoContagem } from '../avisos/Dito'
import { SelecaoComBusca } from '../formulario/Selecao'
import { useLarguraDoConteiner } from '../graficos/useLarguraDoConteiner'
import { BotaoIcone } from '../pagina/Botao'
import { MensagemVazia } from '../pagina/Vazio'
import { textoDoNo } from '../textoDoNo'
import { ApoioDeOutrasColunas } from './ComApoio'
import { CampoDeFiltro } from './filtros'
import { gestosDeAbrir } from './gestosDeAbrir'
import { NomeQueAbre } from './NomeQueAbre'
import {
  colunaFicaPresa,
  type Direcao,
  estilosDaTabela,
  larguraDasQueCedem,
  ordenarLinhas,
  type ValorDeOrdem,
} from './tabela'
import { useFiltrosDaTela } from './useFiltrosDaTela'

export interface Coluna<L> {
  key: string
  header: ReactNode
  sortable?: boolean
  accessor?: (linha: L) => ValorDeOrdem
  render?: (linha: L) => ReactNode
  /** A caixa que marca a linha, à frente do que a coluna mostra. */
  marca?: ((linha: L) => ReactNode) | undefined
  align?: 'center' | 'right'
  /** Numa tela estreita a coluna encolhe antes das outras, cortando o texto. */
  cede?: { peso: number; minimoPx: number }
  /** O que ela mostra é um `ComApoio`: as colunas que não couberem seguem na linha miúda dele, em vez de abrirem outra. */
  temApoio?: boolean
  /** Não aparece quando cada linha vira um cartão. */
  ocultarNoCartao?: boolean
}

interface Ordem {
  coluna: string
  direcao: Direcao
}

interface GestosDaLinha<L> {
  /** Um clique, o Enter ou o espaço na linha. Os botões de dentro dela continuam fazendo só o que é deles. */
  aoAbrir?: (linha: L) => void
  classeDaLinha?: (linha: L) => string | false
  /** O título que abre um grupo de linhas; nada, quando a linha continua o grupo da anterior. */
  tituloDoGrupo?: (linha: L, anterior: L | undefined) => ReactNode
  /** O que a linha mostra por baixo de si, quando está aberta. */
  detalheDaLinha?: (linha: L) => ReactNode
  /** A linha numa tela estreita; sem isto, o cartão tem uma coluna embaixo da outra. */
  cartao?: (linha: L) => ReactNode
}

interface PropsDaTabela<L> extends GestosDaLinha<L> {
  columns: readonly Coluna<L>[]
  data: readonly L[]
  getRowId: (linha: L) => string
  pageSize?: number
  emptyMessage?: ReactNode
  /** Com uma busca em uso, que pode ter deixado a tabela vazia. */
  aoLimpar?: () => void
  /** Fecha cada página, em negrito, e não entra na ordenação. */
  total?: L
  /**
   * A lista de uma tela guarda a página e a ordem no endereço, como os filtros dela; com mais de uma, é o nome desta.
   */
  noEndereco?: boolean | string
}

interface Lugar {
  /** A partir de zero. */
  pagina: number
  ordem: Ordem | null
}

interface PropsDoCorpo<L> extends PropsDaTabela<L> {
  lugar: Lugar
  irPara: (lugar: Lugar) => void
}

/** Abaixo disto uma tabela só se lê rolando para o lado: cada linha vira um cartão. */
const LARGURA_DE_TABELA = 560

const conteudo = <L,>(coluna: Coluna<L>, linha: L): ReactNode => {
  if (coluna.render) return coluna.render(linha)
  const valor = coluna.accessor?.(linha)
  return valor instanceof Date || typeof valor === 'boolean' ? String(valor) : valor
}

/** Um título sem nada depois dele não diz nada: é o que o total não soma, ou o que aquela linha não tem. */
const semNada = (valor: ReactNode): boolean => valor === '' || valor === null || valor === undefined

const escreverOrdem = ({ coluna, direcao }: Ordem) => `${direcao === 'decrescente' ? '-' : ''}${coluna}`
const lerOrdem = (escrita = ''): Ordem | null =>
  escrita ? { coluna: escrita.replace(/^-/, ''), direcao: escrita.startsWith('-') ? 'decrescente' : 'crescente' } : null

function ComLugarNoEndereco<L>(props: PropsDaTabela<L>) {
  const lista = typeof props.noEndereco === 'string' ? props.noEndereco : undefined
  const [{ pagina, ordem }, guardar] = useFiltrosDaTela({ pagina: '1', ordem: '' }, lista)
  return (
    <Corpo
      {...props}
      lugar={{ pagina: Math.max(0, Math.trunc(Number(pagina)) - 1) || 0, ordem: lerOrdem(ordem) }}
      irPara={novo => guardar({ pagina: String(novo.pagina + 1), ordem: novo.ordem ? escreverOrdem(novo.ordem) : '' })}
    />
  )
}

function ComLugarProprio<L>(props: PropsDaTabela<L>) {
  const [lugar, irPara] = useState<Lugar>({ pagina: 0, ordem: null })
  return <Corpo {...props} lugar={lugar} irPara={irPara} />
}

export const DataTable = <L,>(props: PropsDaTabela<L>) =>
  props.noEndereco ? <ComLugarNoEndereco {...props} /> : <ComLugarProprio {...props} />

function Corpo<L>({
  columns,
  data,
  getRowId,
  pageSize = 25,
  emptyMessage = 'Nada para mostrar.',
  aoLimpar,
  total,
  lugar,
  irPara,
  noEndereco: naTela,
  ...gestos
}: PropsDoCorpo<L>) {
  const [caixa, largura] = useLarguraDoConteiner()
  const comeco = useRef<HTMLDivElement>(null)
  const { ordem } = lugar

  const direcao = ordem?.direcao
  const valorDe = columns.find(({ key }) => key === ordem?.coluna)?.accessor
  const ordenadas = useMemo(
    () => (direcao && valorDe ? ordenarLinhas(data, valorDe, direcao) : data),
    [data, direcao, valorDe],
  )
  const paginas = Math.max(1, Math.ceil(data.length / pageSize))
  const pagina = Math.min(lugar.pagina, paginas - 1)
  const linhas = useMemo(
    () => ordenadas.slice(pagina * pageSize, (pagina + 1) * pageSize).concat(total ?? []),
    [ordenadas, pagina, pageSize, total],
  )

  const ordenarPor = (nova: Ordem | null) => irPara({ pagina: 0, ordem: nova })
  function virarPara(nova: number) {
    irPara({ pagina: nova, ordem })
    // Quem aperta o botão está no fim da página que acabou.
    comeco.current?.scrollIntoView({ block: 'nearest' })
  }

  const classeDaLinha = (linha: L) => (linha === total ? 'font-semibold' : (gestos.classeDaLinha?.(linha) ?? false))
  const partes = { columns, linhas, getRowId, ordem, ordenarPor, gestos: { ...gestos, classeDaLinha } }
  return (
    <div ref={caixa} data-lista={naTela ? '' : undefined} className="relative flex min-w-0 flex-col gap-2">
      <div ref={comeco} className="absolute -top-2" />
      {data.length === 0 ? (
        <div className={estilosDaTabela.caixa}>
          <MensagemVazia message={emptyMessage} aoLimpar={aoLimpar} />
        </div>
      ) : largura > 0 && largura < LARGURA_DE_TABELA ? (
        <Cartoes {...partes} />
      ) : (
        <Tabela {...partes} largura={largura} />
      )}
      {paginas > 1 && (
        <Paginador pagina={pagina} paginas={paginas} porPagina={pageSize} total={data.length} aoMudar={virarPara} />
      )}
    </div>
  )
}

interface PropsDasLinhas<L> {
  columns: readonly Coluna<L>[]
  linhas: readonly L[]
  getRowId: (linha: L) => string
  ordem: Ordem | null
  ordenarPor: (ordem: Ordem | null) => void
  gestos: GestosDaLinha<L>
}

function propsDaLinha<L>(linha: L, classe: string, idsDoNome: string, { aoAbrir, classeDaLinha }: GestosDaLinha<L>) {
  const className = juntarClasses(classe, aoAbrir && 'cursor-pointer hover:bg-slate-50', classeDaLinha?.(linha))
  return aoAbrir ? { className, ...gestosDeAbrir(idsDoNome, () => aoAbrir(linha)) } : { className }
}

/** Os títulos das colunas em que só há botões, ou a caixa de marcar: não dizem nada da linha. */
const SO_DE_BOTOES = ['', 'Ações', 'Editar', 'Escolher']
const diz = <L,>({ header }: Coluna<L>) => !SO_DE_BOTOES.includes(textoDoNo(header))

/** O nome da linha que se abre tem a cara de um link; a coluna de marcar pode vir antes dela. */
const colunaQueAbre = <L,>(columns: readonly Coluna<L>[], { aoAbrir }: GestosDaLinha<L>) =>
  aoAbrir ? columns.find(diz) : undefined

/** Quem chega à linha ouve o que ela diz, sem os botões e sem a caixa de marcar. */
const idsDoNome = <L,>(columns: readonly Coluna<L>[], idDaLinha: string) =>
  columns.flatMap((coluna, i) => (diz(coluna) ? `${idDaLinha}-${i}` : [])).join(' ')

const comTitulos = <L,>(linhas: readonly L[], { tituloDoGrupo, detalheDaLinha }: GestosDaLinha<L>, idDaLista: string) =>
  linhas.map((linha, i) => ({
    linha,
    id: `${idDaLista}-${i}`,
    grupo: tituloDoGrupo?.(linha, linhas[i - 1]),
    detalhe: detalheDaLinha?.(linha),
  }))

/** Crescente, decrescente e de volta à ordem em que a tela entregou as linhas. */
function proximaOrdem(ordem: Ordem | null, coluna: string): Ordem | null {
  if (ordem?.coluna !== coluna) return { coluna, direcao: 'crescente' }
  return ordem.direcao === 'crescente' ? { coluna, direcao: 'decrescente' } : null
}

const ARIA_DA_ORDEM = { crescente: 'ascending', decrescente: 'descending' } as const
const ICONE_DA_ORDEM = { crescente: ArrowUp, decrescente: ArrowDown }

const ALINHAR = { center: 'text-center', right: estilosDaTabela.numero }

const BORDAS_DA_CAIXA = 2
const LARGURA_DE_NOME = 140

/** Numa linha só, se couber, e alinhadas com o nome que tem uma caixa de marcar à frente. */
const ESTILO_DAS_DESCIDAS =
  'flex flex-wrap gap-x-3 text-xs font-normal whitespace-normal text-slate-600 ' +
  "[&>div>div]:inline [&>div>div]:before:content-['_·_']"

/**
 * Antes de tirar uma coluna do lugar, apertam-se os vãos, e os títulos quebram a linha. Sem transição nenhuma: mede-se logo a
 * seguir, e quem pede menos movimento ao aparelho tem uma em tudo, de um instante.
 */
const APERTADA = 'transition-none group-data-apertada/tabela:px-2'

const PRESA =
  'group-data-primeira-presa/tabela:first:sticky group-data-primeira-presa/tabela:first:left-0 group-data-primeira-presa/tabela:first:z-1 ' +
  'group-data-primeira-presa/tabela:first:shadow-[6px_0_6px_-6px_rgb(15_23_42/0.18)] ' +
  'group-data-ultima-presa/tabela:last:sticky group-data-ultima-presa/tabela:last:right-0 group-data-ultima-presa/tabela:last:z-1 ' +
  'group-data-ultima-presa/tabela:last:shadow-[-6px_0_6px_-6px_rgb(15_23_42/0.18)]'

/** O título de uma coluna, que a ordena. */
function TituloDaColuna<L>({
  coluna,
  ordem,
  ordenarPor,
}: { coluna: Coluna<L> } & Pick<PropsDasLinhas<L>, 'ordem' | 'ordenarPor'>) {
  if (!coluna.sortable) return coluna.header || <span className="sr-only">Ações</span>
  const direcao = ordem?.coluna === coluna.key ? ordem.direcao : undefined
  const Icone = direcao ? ICONE_DA_ORDEM[direcao] : ChevronsUpDown
  return (
    <button
      type="button"
      title={typeof coluna.header === 'string' ? `Ordenar por ${coluna.header.toLowerCase()}` : undefined}
      onClick={() => ordenarPor(proximaOrdem(ordem, coluna.key))}
      className="group/ordem -mx-1 -my-1 inline-flex items-center gap-1 rounded px-1 py-1 font-semibold hover:text-slate-900"
    >
      {coluna.header}
      <Icone
        aria-hidden
        size={13}
        className={juntarClasses(
          'shrink-0',
          direcao ? 'text-marca-700' : 'text-slate-400 group-hover/ordem:text-slate-600',
        )}
      />
    </button>
  )
}

const NO_ALTO = 'group-data-cabe/caixa:sticky group-data-cabe/caixa:top-0 group-data-cabe/caixa:z-2'

function Tabela<L>({
  columns: todas,
  linhas,
  getRowId,
  ordem,
  ordenarPor,
  gestos,
  largura: larguraDaCaixa,
}: PropsDasLinhas<L> & { largura: number }) {
  const tabela = useRef<HTMLTableElement>(null)
  const largura = larguraDaCaixa - BORDAS_DA_CAIXA
  const { columns, descidas, onde, descer } = useColunasQueCabem(todas, `${largura} ${linhas.map(getRowId).join()}`)
  const abre = colunaQueAbre(columns, gestos)
  const idDaLista = useId()
  // Mede e ajusta antes de a tela aparecer; só se desenha de novo quando uma coluna tem de descer.
  const arrumar = useEffectEvent(() => {
    if (!tabela.current) return
    acomodar(tabela.current, columns, largura, descidas.length > 0)
    // Com a letra de espera do navegador, as larguras seriam outras.
    if (largura > 0 && tabela.current.offsetWidth > largura && document.fonts?.status !== 'loading')
      descer(tabela.current, ordem?.coluna)
  })
  // Medir obriga o navegador a dispor a página inteira: só quando muda o que ocupa lugar, e o resto di-lo o observador.
  // biome-ignore lint/correctness/useExhaustiveDependencies: são estas que mudam as larguras
  useLayoutEffect(() => arrumar(), [todas, linhas, largura, descidas.length])
  useEffect(() => {
    const observador = new ResizeObserver(() => arrumar())
    observador.observe(tabela.current!)
    void document.fonts?.ready.then(() => arrumar())
    return () => observador.disconnect()
  }, [])

  return (
    // Uma caixa que rola para o lado prenderia nela o cabeçalho; a que não precisa rolar só corta os cantos.
    <div
      className={juntarClasses(
        estilosDaTabela.caixa,
        'group/caixa [view-timeline:--tabela_block] data-cabe:overflow-clip',
      )}
    >
      <table ref={tabela} className={juntarClasses(estilosDaTabela.tabela, 'group/tabela whitespace-nowrap')}>
        <thead className="cabecalho-que-desce">
          <tr>
            {columns.map(coluna => {
              const titulos = coluna.key === onde ? [coluna, ...descidas] : [coluna]
              const direcao = titulos.some(({ key }) => key === ordem?.coluna) && ordem?.direcao
              return (
                <th
                  key={coluna.key}
                  scope="col"
                  aria-sort={
                    direcao ? ARIA_DA_ORDEM[direcao] : titulos.some(({ sortable }) => sortable) ? 'none' : undefined
                  }
                  className={juntarClasses(
                    estilosDaTabela.th,
                    coluna.align && ALINHAR[coluna.align],
                    APERTADA,
                    'group-data-apertada/tabela:whitespace-normal',
                    PRESA,
                    NO_ALTO,
                  )}
                >
                  {titulos.map((titulo, i) => (
                    <Fragment key={titulo.key}>
                      {i > 0 && <span className="mx-1.5 font-normal text-slate-400">·</span>}
                      <TituloDaColuna coluna={titulo} ordem={ordem} ordenarPor={ordenarPor} />
                    </Fragment>
                  ))}
                </th>
              )
            })}
          </tr>
        </thead>
        <tbody>
          {comTitulos(linhas, gestos, idDaLista).map(({ linha, id, grupo, detalhe }) => (
            <Fragment key={getRowId(linha)}>
              {grupo && (
                <tr>
                  <th scope="rowgroup" colSpan={columns.length} className={estilosDaTabela.th}>
                    {grupo}
                  </th>
                </tr>
              )}
              <tr {...propsDaLinha(linha, estilosDaTabela.linha, idsDoNome(columns, id), gestos)}>
                {columns.map((coluna, i) => (
                  <td
                    key={coluna.key}
                    id={coluna.marca ? undefined : `${id}-${i}`}
                    style={coluna.cede && { maxWidth: `var(--coluna-${i})` }}
                    className={juntarClasses(
                      estilosDaTabela.td,
                      coluna.align && ALINHAR[coluna.align],
                      coluna.cede && 'truncate',
                      APERTADA,
                      PRESA,
                    )}
                  >
                    <Conteudo
                      id={`${id}-${i}`}
                      coluna={coluna}
                      linha={linha}
                      abre={coluna === abre}
                      descidas={coluna.key === onde && descidas}
                    />
                  </td>
                ))}
              </tr>
              {detalhe && (
                <tr className="bg-slate-50">
                  <td colSpan={columns.length} className={juntarClasses(estilosDaTabela.td, 'whitespace-normal')}>
                    {/* A largura é a da tabela: o que está aqui dentro não a alarga. */}
                    <div className="w-0 min-w-full py-3">{detalhe}</div>
                  </td>
                </tr>
              )}
            </Fragment>
          ))}
        </tbody>
      </table>
    </div>
  )
}

interface PropsDoConteudo<L> {
  /** Do que se lê, quando há uma caixa de marcar ao lado. */
  id: string
  coluna: Coluna<L>
  linha: L
  abre: boolean
  descidas?: readonly Coluna<L>[] | false
}

function Conteudo<L>({ id, coluna, linha, abre, descidas }: PropsDoConteudo<L>) {
  const valor = conteudo(coluna, linha)
  const nome = abre ? <NomeQueAbre>{valor}</NomeQueAbre> : valor
  const dito = descidas ? (
    <ComDescidas coluna={coluna} descidas={descidas} linha={linha}>
      {nome}
    </ComDescidas>
  ) : (
    nome
  )
  if (!coluna.marca) return dito
  return (
    <div className="flex items-center gap-2.5">
      {coluna.marca(linha)}
      <div id={id} className="min-w-0">
        {dito}
      </div>
    </div>
  )
}

interface PropsDasDescidas<L> {
  coluna: Coluna<L>
  descidas: readonly Coluna<L>[]
  linha: L
  children: ReactNode
}

function ComDescidas<L>({ coluna, descidas, linha, children }: PropsDasDescidas<L>) {
  const partes = descidas.flatMap(descida => {
    const valor = conteudo(descida, linha)
    if (semNada(valor)) return []
    return (
      <Fragment key={descida.key}>
        {descida.align && `${textoDoNo(descida.header)}: `}
        {valor}
      </Fragment>
    )
  })
  if (coluna.temApoio) return <ApoioDeOutrasColunas value={partes}>{children}</ApoioDeOutrasColunas>
  return (
    <>
      {children}
      <div className={juntarClasses(ESTILO_DAS_DESCIDAS, !coluna.marca && 'in-[td:has([type=checkbox])]:pl-7')}>
        {partes.map(parte => (
          <div key={parte.key}>{parte}</div>
        ))}
      </div>
    </>
  )
}

/**
 * As colunas que cabem lado a lado, e as que desceram para baixo do nome da linha; noutra largura, ou com outras linhas,
 * recomeça. Se a primeira coluna é só um número curto, o nome é a segunda.
 */
function useColunasQueCabem<L>(columns: readonly Coluna<L>[], larguraELinhas: string) {
  const medida = `${larguraELinhas} ${columns.map(({ key }) => key).join()}`
  const nada = { medida, descidas: [] as readonly string[], onde: '' }
  const [estado, setEstado] = useState(nada)
  const { descidas, onde } = estado.medida === medida ? estado : nada
  const desceu = ({ key }: Coluna<L>) => descidas.includes(key)
  const aVista = columns.filter(coluna => !desceu(coluna))

  function descer(tabela: HTMLTableElement, ordenada: string | undefined) {
    const larguraDe = (coluna: Coluna<L>) => tabela.querySelectorAll('th')[aVista.indexOf(coluna)]?.offsetWidth ?? 0
    const [primeira, segunda] = aVista.filter(({ header }) => textoDoNo(header))
    if (!primeira) return
    const nome = segunda && segunda.align !== 'right' && larguraDe(primeira) < LARGURA_DE_NOME ? segunda : primeira
    const paraBaixoDe = onde || nome.key
    const proxima = menosImportante(tabela, aVista, [primeira.key, paraBaixoDe, ordenada])
    if (proxima) setEstado({ medida, descidas: [...descidas, proxima], onde: paraBaixoDe })
  }
  return { columns: aVista, descidas: columns.filter(desceu), onde, descer }
}

/**
 * A próxima a descer: da direita para a esquerda, primeiro as que não ordenam, e só no fim os números. Dinheiro, estados
 * e botões ficam onde se procuram.
 */
function menosImportante<L>(tabela: HTMLTableElement, columns: readonly Coluna<L>[], ficam: (string | undefined)[]) {
  const podem = columns.filter(({ key, header }, i) => {
    const celulas = [...tabela.querySelectorAll(`tbody td:nth-child(${i + 1})`)]
    const fica = (celula: Element) =>
      /R\$|,\d\d(?!\d)/.test(celula.textContent) || celula.querySelector('[data-selo], button, input')
    return textoDoNo(header) && !ficam.includes(key) && !celulas.some(fica)
  })
  const textos = podem.filter(({ align }) => !align)
  return (textos.findLast(({ sortable }) => !sortable) ?? textos.at(-1) ?? podem.at(-1))?.key
}

function acomodar<L>(tabela: HTMLTableElement, columns: readonly Coluna<L>[], largura: number, faltouLugar: boolean) {
  columns.forEach((_, i) => {
    tabela.style.removeProperty(`--coluna-${i}`)
  })
  tabela.removeAttribute('data-apertada')
  tabela.toggleAttribute('data-apertada', faltouLugar || (largura > 0 && tabela.offsetWidth > largura))
  const celulas = [...tabela.querySelectorAll('th')]
  const cedem = columns.flatMap(({ cede }, i) =>
    cede ? [{ i, largura: celulas[i]?.offsetWidth ?? 0, peso: cede.peso, minimoPx: cede.minimoPx }] : [],
  )
  if (largura > 0 && cedem.length > 0 && tabela.offsetWidth > largura) {
    // Cada largura medida vem arredondada: por um ponto a mais, uma coluna inteira desceria.
    larguraDasQueCedem(cedem, tabela.offsetWidth - largura + cedem.length).forEach((nova, lugar) => {
      tabela.style.setProperty(`--coluna-${cedem[lugar]!.i}`, `${Math.floor(nova)}px`)
    })
  }
  const rola = tabela.offsetWidth > largura
  const altura = tabela.offsetHeight
  tabela.parentElement?.toggleAttribute('data-cabe', !rola)
  // Só o cabeçalho a usa: na tabela, o navegador refaria o estilo de todas as linhas.
  tabela.tHead?.style.setProperty('--altura-da-tabela', `${altura}px`)
  tabela.toggleAttribute('data-primeira-presa', rola && colunaFicaPresa(celulas[0]?.offsetWidth ?? 0, largura))
  tabela.toggleAttribute('data-ultima-presa', rola && colunaFicaPresa(celulas.at(-1)?.offsetWidth ?? 0, largura))
}

function Cartoes<L>({ columns, linhas, getRowId, ordem, ordenarPor, gestos }: PropsDasLinhas<L>) {
  const aVista = columns.filter(({ ocultarNoCartao }) => !ocultarNoCartao)
  const [titulo, ...outras] = aVista
  const ordenaveis = columns.filter(({ sortable }) => sortable)
  const direcao = ordem?.direcao ?? 'crescente'
  const Icone = ICONE_DA_ORDEM[direcao]
  const idDaLista = useId()
  return (
    <>
      {ordenaveis.length > 0 && linhas.length > 1 && (
        <div className="flex items-center gap-1">
          {/* O rótulo ao lado, e não em cima: é menos uma linha entre os filtros e a lista. */}
          <div className="min-w-0 flex-1 *:flex-row *:items-center *:gap-2 [&_label]:shrink-0">
            <CampoDeFiltro nome="Ordenar por">
              <SelecaoComBusca
                value={ordem?.coluna ?? ''}
                aoEscolher={coluna => ordenarPor(coluna ? { coluna, direcao } : null)}
              >
                <option value="">Ordem da lista</option>
                {ordenaveis.map(({ key, header }) => (
                  <option key={key} value={key}>
                    {header}
                  </option>
                ))}
              </SelecaoComBusca>
            </CampoDeFiltro>
          </div>
          {ordem && (
            <BotaoIcone
              title={direcao === 'crescente' ? 'Inverter: do maior para o menor' : 'Inverter: do menor para o maior'}
              onClick={() => ordenarPor({ ...ordem, direcao: direcao === 'crescente' ? 'decrescente' : 'crescente' })}
            >
              <Icone aria-hidden size={18} />
            </BotaoIcone>
          )}
        </div>
      )}
      <ul className="flex flex-col gap-2">
        {comTitulos(linhas, gestos, idDaLista).map(({ linha, id, grupo, detalhe }) => (
          <Fragment key={getRowId(linha)}>
            {grupo && <li className="pt-1 text-xs font-semibold text-slate-600">{grupo}</li>}
            <li
              id={id}
              {...propsDaLinha(
                linha,
                'cartao flex flex-col gap-2 p-3',
                gestos.cartao ? id : idsDoNome(aVista, id),
                gestos,
              )}
            >
              {gestos.cartao ? (
                gestos.cartao(linha)
              ) : (
                <>
                  {titulo && (
                    <div id={titulo.marca ? undefined : `${id}-0`} className="min-w-0 font-medium break-words">
                      <Conteudo id={`${id}-0`} coluna={titulo} linha={linha} abre={!!gestos.aoAbrir && diz(titulo)} />
                    </div>
                  )}
                  <dl className="flex flex-col gap-1 text-sm">
                    {outras.flatMap((coluna, i) => {
                      const valor = conteudo(coluna, linha)
                      if (semNada(valor)) return []
                      return (
                        <div
                          key={coluna.key}
                          id={`${id}-${i + 1}`}
                          className="flex items-baseline justify-between gap-4"
                        >
                          <dt className="shrink-0 text-slate-600">{coluna.header}</dt>
                          <dd
                            className={juntarClasses(
                              'min-w-0 text-right break-words',
                              coluna.align === 'right' && 'tabular-nums',
                            )}
                          >
                            {valor}
                          </dd>
                        </div>
                      )
                    })}
                  </dl>
                </>
              )}
              {detalhe}
            </li>
          </Fragment>
        ))}
      </ul>
    </>
  )
}

interface PropsDoPaginador {
  pagina: number
  paginas: number
  porPagina: number
  total: number
  aoMudar: (pagina: number) => void
}

function Paginador({ pagina, paginas, porPagina, total, aoMudar }: PropsDoPaginador) {
  const primeira = pagina * porPagina + 1
  const ultima = Math.min(total, primeira + porPagina - 1)
  return (
    <nav
      data-paginas
      aria-label="Páginas da tabela"
      className="flex items-center justify-end gap-1 text-sm text-slate-600"
    >
      <span {...comoContagem()} className="mr-2 tabular-nums">
        {primeira}–{ultima} de {total}
      </span>
      <BotaoIcone title="Página anterior" disabled={pagina === 0} onClick={() => aoMudar(pagina - 1)}>
        <ChevronLeft aria-hidden size={18} />
      </BotaoIcone>
      <BotaoIcone title="Próxima página" disabled={pagina === paginas - 1} onClick={() => aoMudar(pagina + 1)}>
        <ChevronRight aria-hidden size={18} />
      </BotaoIcone>
    </nav>
  )
}
