import { SlidersHorizontal } from 'lucide-react'
import {
  Children,
  cloneElement,
  createContext,
  isValidElement,
  memo,
  type ReactNode,
  useId,
  useRef,
  useState,
} from 'react'
import { quantidadeComNome } from '../../calendario/textos'
import { juntarClasses } from '../../texto/basico'
import { comoContagem } from '../avisos/Dito'
import { SelecaoComBusca } from '../formulario/Selecao'
import { Botao } from '../pagina/Botao'
import { BotaoDeLimpar } from '../pagina/Vazio'
import { CaixaDeBusca } from './CaixaDeBusca'
import { type Filtro, filtrosVisiveis, quantasOpcoes } from './opcoes'
import { useFiltrosQueCabem } from './useFiltrosQueCabem'

export const estiloDoFiltro = 'w-full'
const ESTILO_EM_USO = 'border-marca-500 bg-marca-50 font-medium'

interface PropsDoCampo {
  nome: string
  children?: ReactNode
  className?: string
}

/** Um controle da fila de filtros com o seu rótulo. */
export function CampoDeFiltro({ nome, children, className }: PropsDoCampo) {
  const id = useId()
  const controle = isValidElement<{ id?: string }>(children) ? children : null
  return (
    <div className={juntarClasses('flex min-w-0 flex-col gap-1 sm:w-44', className)}>
      <label htmlFor={controle?.props.id ?? id} className="truncate text-xs font-medium text-slate-600">
        {nome}
      </label>
      {controle ? cloneElement(controle, { id: controle.props.id ?? id }) : children}
    </div>
  )
}

/** Com tantas opções, a lista abre com campo de busca. */
const OPCOES_PARA_BUSCAR = 6

/** Refazer centenas de opções a cada tecla da busca pesaria: com os mesmos filtros, fica como está. */
export const ListaDoFiltro = memo(
  ({ rotulo, valor, aoMudar, opcoes, todos = 'Todos', ordenar = true, className }: Filtro & { className?: string }) => (
    <CampoDeFiltro nome={rotulo} className={className}>
      <SelecaoComBusca
        value={valor}
        aoEscolher={aoMudar}
        ordenar={ordenar}
        buscar={quantasOpcoes(opcoes) >= OPCOES_PARA_BUSCAR}
        className={juntarClasses(estiloDoFiltro, valor !== '' && ESTILO_EM_USO)}
        vazio={todos}
        opcoes={opcoes}
      />
    </CampoDeFiltro>
  ),
)

interface PropsDaLinhaDaContagem {
  texto?: string
  /** Sem nada para contar, ou ainda a caminho: guarda-se o lugar, e não se diz que são zero. */
  total?: number
  aoLimpar?: () => void
  rotulo?: string
  className?: string
}

const LinhaDaContagem = ({ texto, total, aoLimpar, rotulo, className }: PropsDaLinhaDaContagem) => (
  <div
    className={juntarClasses(
      'flex min-h-5 items-center gap-x-1 text-xs leading-4 text-slate-600 tabular-nums',
      className,
    )}
  >
    {texto && (
      <span {...comoContagem()} className={juntarClasses(!total && 'invisible')}>
        {texto}
      </span>
    )}
    {aoLimpar && <BotaoDeLimpar aoLimpar={aoLimpar} rotulo={rotulo} />}
  </div>
)

/** Quem está na fila dos filtros põe nela as suas peças, uma a uma, e o que se desdobra embaixo. */
export const NaFilaDosFiltros = createContext(false)

const escrito = (n: number) => n.toLocaleString('pt-BR')

interface PropsDaContagem {
  mostrando: number
  total: number
  nome: string
  aoLimpar?: () => void
}

export const ContagemDaLista = ({ mostrando, total, nome, aoLimpar }: PropsDaContagem) => (
  <LinhaDaContagem
    texto={`Mostrando ${escrito(mostrando)} de ${escrito(total)} ${nome}`}
    total={total}
    aoLimpar={aoLimpar}
  />
)

export interface PropsDosFiltros {
  filtros?: readonly Filtro[]
  busca?: ReactNode
  mostrando?: number
  total?: number
  nomeDoItem?: readonly [singular: string, plural: string]
  aoLimpar?: () => void
  /** Sem ele, "Limpar filtros". */
  rotuloDeLimpar?: string
  /** Um `PeriodoRapido`. */
  periodo?: ReactNode
  /** A tela tem outro filtro dela em uso. */
  extraAtivo?: boolean
  children?: ReactNode
  /** Controles da tela que esperam por "Mais filtros"; com um deles em uso, ficam todos à vista. */
  mais?: ReactNode
  maisEmUso?: boolean
  /** "Novo local": no celular, continua à vista com os filtros fechados. */
  acoes?: ReactNode
  className?: string
  /** De onde vem o total: "do período", "do mês". */
  deOnde?: string
}

/** O que se digitou também filtra a lista, e sai com os outros filtros. */
function lerBusca(busca: ReactNode) {
  const campo = isValidElement<{ valor?: unknown; aoMudar?: (texto: string) => void }>(busca) ? busca.props : {}
  return { emUso: typeof campo.valor === 'string' && campo.valor !== '', limpar: () => campo.aoMudar?.('') }
}

/** Se o que falta na lista pode ter saído por um filtro. */
export const haFiltroEmUso = ({ filtros = [], busca, extraAtivo, maisEmUso }: PropsDosFiltros): boolean =>
  !!extraAtivo || !!maisEmUso || lerBusca(busca).emUso || filtrosVisiveis(filtros).some(({ valor }) => valor !== '')

export function FiltrosDaLista({
  filtros = [],
  busca,
  mostrando,
  total,
  nomeDoItem = ['item', 'itens'],
  aoLimpar,
  rotuloDeLimpar,
  extraAtivo = false,
  periodo,
  children,
  mais,
  maisEmUso = false,
  acoes,
  className,
  deOnde,
}: PropsDosFiltros) {
  const [aberto, setAberto] = useState(false)
  const visiveis = filtrosVisiveis(filtros)
  const emUso = visiveis.filter(({ valor }) => valor !== '').length
  const guardaOutros = !!mais && !maisEmUso
  const { fila, outros, acoes: botoes, cabem } = useFiltrosQueCabem(visiveis.length, !!busca, guardaOutros)
  const texto = lerBusca(busca)
  const escolhidos = emUso + Number(maisEmUso)
  const temControles = visiveis.length > 0 || Children.toArray([periodo, children, mais]).length > 0
  const filtrado = extraAtivo || texto.emUso || maisEmUso || emUso > 0
  const contagem =
    mostrando === undefined || total === undefined
      ? undefined
      : textoDaContagem({ mostrando, total, nomeDoItem, filtrado, deOnde })

  // Sem `aoLimpar`, só se sabe desfazer a busca.
  const podeLimpar = aoLimpar ? filtrado : texto.emUso && !extraAtivo && escolhidos === 0
  const barra = useRef<HTMLDivElement>(null)
  function limpar() {
    // O botão some com os filtros, e o Tab recomeçaria do alto da tela.
    barra.current?.focus({ preventScroll: true })
    texto.limpar()
    aoLimpar?.()
  }

  const contada = (contagem || podeLimpar) && (
    <LinhaDaContagem
      texto={contagem}
      total={total}
      aoLimpar={podeLimpar ? limpar : undefined}
      rotulo={rotuloDeLimpar}
      // Em duas linhas miúdas, da altura de um campo, cabe no fim da fila.
      className="sm:min-h-9 sm:text-right sm:text-balance sm:[&>[role=status]]:max-w-32"
    />
  )
  const temFila = !!busca || temControles || !!acoes
  const naFila = temFila && contada

  // Um filtro em uso nunca se esconde: quem olha a lista sabe por que ela está curta.
  let vagas = cabem - emUso
  const naoCabe = ({ valor }: Filtro) => valor === '' && --vagas < 0
  return (
    <div
      ref={barra}
      tabIndex={-1}
      data-sem-aviso
      className={juntarClasses('flex flex-col gap-2.5 outline-none', className)}
    >
      {temFila && (
        <div ref={fila} className="flex flex-wrap items-end gap-x-3 gap-y-2.5">
          {busca && <div className="flex min-w-32 flex-1 sm:max-w-md sm:min-w-48">{busca}</div>}
          {temControles && (
            <>
              <div
                className={juntarClasses(
                  'grid grid-cols-2 items-end gap-x-3 gap-y-2.5 max-sm:order-last max-sm:basis-full sm:contents',
                  !aberto && 'max-sm:hidden',
                )}
              >
                {visiveis.map(filtro => (
                  <ListaDoFiltro
                    key={filtro.rotulo}
                    {...filtro}
                    className={naoCabe(filtro) && !aberto ? 'sm:hidden' : undefined}
                  />
                ))}
                <div ref={outros} className="contents">
                  <NaFilaDosFiltros value={true}>
                    {periodo}
                    {children}
                  </NaFilaDosFiltros>
                </div>
                {mais && <div className={juntarClasses('contents', !aberto && !maisEmUso && 'sm:hidden')}>{mais}</div>}
              </div>
              <Botao
                variante="secundario"
                icone={<SlidersHorizontal aria-hidden size={16} />}
                aria-expanded={aberto}
                onClick={() => setAberto(!aberto)}
                className={juntarClasses(
                  escolhidos > 0 && 'max-sm:border-marca-500',
                  cabem >= visiveis.length && !guardaOutros && 'sm:hidden',
                )}
              >
                <span className="sm:hidden">Filtros{escolhidos > 0 && ` (${escolhidos})`}</span>
                <span className="max-sm:hidden">{aberto ? 'Menos filtros' : 'Mais filtros'}</span>
              </Botao>
            </>
          )}
          {(acoes || naFila) && (
            <div
              ref={botoes}
              className={juntarClasses(
                'flex flex-wrap items-end gap-x-3 gap-y-2.5 sm:ml-auto',
                naFila && 'max-sm:order-last max-sm:basis-full',
              )}
            >
              {naFila}
              {acoes}
            </div>
          )}
        </div>
      )}
      {!temFila && contada}
    </div>
  )
}

interface Contagem {
  mostrando: number
  total: number
  nomeDoItem: readonly [singular: string, plural: string]
  filtrado: boolean
  deOnde?: string
}

export function textoDaContagem({ mostrando, total, nomeDoItem, filtrado, deOnde }: Contagem): string {
  if (deOnde) return `${quantidadeComNome(mostrando, ...nomeDoItem)} no filtro, de ${escrito(total)} ${deOnde}`
  return `Mostrando ${escrito(mostrando)} de ${quantidadeComNome(total, ...nomeDoItem)}${filtrado ? ' (filtrado)' : ''}`
}

interface PropsDaBarra {
  busca: string
  aoBuscar: (texto: string) => void
  placeholder?: string
  children?: ReactNode
  className?: string
}

/** Busca e seletores numa linha só, para telas que filtram com `textoCasa`. */
export const BarraFiltros = ({ busca, aoBuscar, placeholder, children, className }: PropsDaBarra) => (
  <FiltrosDaLista
    busca={<CaixaDeBusca valor={busca} aoMudar={aoBuscar} placeholder={placeholder} />}
    className={className}
  >
    {children}
  </FiltrosDaLista>
)
