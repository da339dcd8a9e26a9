/*
 * Draws one person of the list in either of two layouts, a card or a compact line, built from the
 * same small pieces: photo, name, marks, buttons and the button that concludes a dismissal. Both
 * layouts read the month's attendance through the same hook and pass it down to the marks. What a
 * viewer may do is carried by the actions object, where a null action makes its control disappear.
 * Both are memoised, so they count on the parent keeping shared props identical between renders.
 */
import { FileClock } from 'lucide-react'
import { memo, type ReactNode } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { type FontesLidas, type FrequenciaLida, useFrequenciaDoMes } from '@/ponto/frequencia/useFrequencia'
import { COLUNAS_DA_LINHA } from './colunasDaLinha'
import { BarrasDoMes, MarcaDeHoje } from './FrequenciaNoCartao'
import { IconeDaLista } from './icones'
import { Marca, type TomDaMarca } from './Marca'
import type { PessoaDaLista, Rosto } from './pessoasDaLista'
import { tempoDeCasaDaFicha } from './tempoDeCasa'

/** As mesmas para todos os cartões: um clique num deles não redesenha os outros. */
export interface AcoesDaLista {
  abrir: (id: string) => void
  /** Falso para quem só lê: a ficha abre pelo nome. */
  edita: boolean
  /** Nula para quem não cadastra rostos. */
  cadastrarRosto: ((pessoa: PessoaDaLista) => void) | null
  /** Nulas para quem não mexe em muitas fichas. */
  marcar: ((id: string) => void) | null
  excluir: ((pessoa: PessoaDaLista) => void) | null
  concluirSaida: ((pessoa: PessoaDaLista) => void) | null
}

/**
 * Compared one by one by memo: an actions or frequencias object rebuilt on each parent render
 * would redraw the whole list.
 */
export interface PropsDaPessoa {
  pessoa: PessoaDaLista
  hoje: Dia
  frequencias: FontesLidas
  /**
   * A boolean for this person rather than the whole selection, so marking someone leaves this prop
   * unchanged for the others.
   */
  marcada: boolean
  /** O desligamento dela está sendo concluído agora. */
  ocupada: boolean
  comEmpresa: boolean
  acoes: AcoesDaLista
}

/**
 * A pending face is the only one that calls for attention; a person who does not use it gets the
 * faded tone.
 */
const TOM_DO_ROSTO: Record<Rosto, TomDaMarca> = { Cadastrado: 'comum', Pendente: 'atencao', 'Não usa': 'apagada' }

const MarcaDoRosto = ({ rosto }: { rosto: Rosto }) => (
  <Marca tom={TOM_DO_ROSTO[rosto]} title="Rosto no relógio de ponto">
    <span className="-mr-0.5 font-normal text-slate-500">Rosto</span>
    {rosto}
  </Marca>
)

const MarcaDaSituacao = ({ pessoa: { situacao, desligada } }: Pick<PropsDaPessoa, 'pessoa'>) => (
  <Marca tom={desligada ? 'apagada' : 'comum'}>{situacao}</Marca>
)

function FotoDaPessoa({ pessoa: { ficha }, tamanho }: { pessoa: PessoaDaLista; tamanho: number }) {
  // The name is trimmed first, so one made only of spaces also falls back to the dash.
  if (!ficha.fotoUrl) return <Avatar nome={ficha.nome?.trim() || '–'} tamanho={tamanho} />
  // The alt is empty because the name is written right beside the photo, and a screen reader would
  // otherwise say it twice. Width and height are fixed up front so the layout does not jump when
  // the lazy image arrives.
  return (
    <img
      src={ficha.fotoUrl}
      alt=""
      loading="lazy"
      width={tamanho}
      height={tamanho}
      className="shrink-0 rounded-full bg-slate-100 object-cover"
      style={{ width: tamanho, height: tamanho }}
    />
  )
}

function Marcar({ pessoa, marcada, acoes }: PropsDaPessoa) {
  // The callback below still uses an optional call because TypeScript does not carry this check on
  // a property into a function that runs later.
  if (!acoes.marcar) return null
  return (
    <CaixaDaLinha
      rotulo={`Selecionar para ação em massa: ${pessoa.ficha.nome}`}
      title="Selecionar para ação em massa"
      checked={marcada}
      aoMudar={() => acoes.marcar?.(pessoa.id)}
    />
  )
}

/**
 * Opens the ficha for everyone, including those who only read and so have no edit button.
 */
function NomeDaPessoa({ pessoa: { id, ficha }, acoes: { abrir } }: Pick<PropsDaPessoa, 'pessoa' | 'acoes'>) {
  const nome = ficha.nome || 'Colaborador sem nome'
  return (
    <button
      type="button"
      title={nome}
      onClick={() => abrir(id)}
      className="block max-w-full text-left font-semibold break-words sm:truncate text-slate-900 underline-offset-2 hover:text-marca-700 hover:underline"
    >
      {nome}
    </button>
  )
}

const IdentidadeDaPessoa = ({ pessoa: { ficha } }: Pick<PropsDaPessoa, 'pessoa'>) => (
  <p className="truncate text-xs text-slate-600">
    {ficha.matricula && <span className="tabular-nums">Matrícula {ficha.matricula} · </span>}
    {ficha.cargo || 'Cargo não informado'}
  </p>
)

const MarcaDaSaida = ({ saida, hoje }: { saida: Dia; hoje: Dia }) => {
  // Days are year-first strings, so comparing them as text follows the calendar. The last day
  // itself still counts as working: with saida equal to hoje the mark says "Sai em", and from the
  // next day on "Saiu em".
  const saiu = saida < hoje
  const explicacao = saiu
    ? 'A saída já passou: falta concluir o desligamento'
    : 'Aviso prévio: trabalha até a data; o vale para depois dela'
  // The first five characters keep the day and month and drop the year, as in 30/12 from
  // 30/12/1899.
  return (
    <Marca tom="atencao" title={explicacao}>
      {saiu ? 'Saiu em' : 'Sai em'} {diaBr(saida).slice(0, 5)}
    </Marca>
  )
}

/**
 * Without a colour of its own the company keeps the brand colour from the class. The name shown is
 * the first non-empty one among nickname, trade name and registered name.
 */
function NomeDaEmpresa({ empresa }: { empresa: NonNullable<PessoaDaLista['empresa']> }) {
  return (
    <span className="inline-flex max-w-44 min-w-0 items-center gap-1.5 text-xs font-medium text-slate-700">
      <span
        aria-hidden
        className="size-2 shrink-0 rounded-sm bg-marca-500"
        style={empresa.cor ? { backgroundColor: empresa.cor } : undefined}
      />
      <span className="truncate">{empresa.apelido || empresa.nomeFantasia || empresa.nome}</span>
    </span>
  )
}

interface PropsDasMarcas extends PropsDaPessoa {
  frequencia: FrequenciaLida
  /** Sem as que não pedem nada a ninguém. */
  curtas?: boolean
}

/**
 * In the short form the face mark appears only when it is Pendente, and the company is left out.
 * Someone already dismissed gets no face mark in either form. The attendance mark needs a loaded
 * value, so both null and undefined hide it.
 */
function Marcas({ pessoa, hoje, comEmpresa, frequencia, curtas }: PropsDasMarcas) {
  const { saida, empresa, rosto, docVencido, suspeita, desligada } = pessoa
  return (
    <div className={juntarClasses('flex flex-wrap items-center gap-x-3', curtas ? 'gap-y-0.5' : 'gap-y-1.5')}>
      <MarcaDaSituacao pessoa={pessoa} />
      {frequencia && <MarcaDeHoje hoje={frequencia.hoje} />}
      {saida && <MarcaDaSaida saida={saida} hoje={hoje} />}
      {docVencido && <Marca tom="grave">Doc vencido</Marca>}
      {suspeita && (
        <Marca tom="atencao" title={suspeita}>
          Ficha a corrigir
        </Marca>
      )}
      {rosto && !desligada && (!curtas || rosto === 'Pendente') && <MarcaDoRosto rosto={rosto} />}
      {comEmpresa && !curtas && empresa && <NomeDaEmpresa empresa={empresa} />}
    </div>
  )
}

/**
 * Each button depends on its own permission, so the group may be empty. Face registration is also
 * withheld from someone already dismissed, while editing and deleting are not.
 */
function Botoes({ pessoa, acoes }: PropsDaPessoa) {
  const { ficha } = pessoa
  return (
    <div className="-my-1 -mr-1.5 flex shrink-0">
      {acoes.cadastrarRosto && !pessoa.desligada && (
        <BotaoIcone
          title="Biometria facial"
          aria-label={`Biometria facial: ${ficha.nome}`}
          onClick={() => acoes.cadastrarRosto?.(pessoa)}
        >
          <IconeDaLista nome="rosto" />
        </BotaoIcone>
      )}
      {acoes.edita && (
        <BotaoIcone title="Editar" aria-label={`Editar ${ficha.nome}`} onClick={() => acoes.abrir(pessoa.id)}>
          <IconeDaLista nome="editar" />
        </BotaoIcone>
      )}
      {acoes.excluir && (
        <BotaoIcone
          title="Excluir do sistema"
          aria-label={`Excluir do sistema: ${ficha.nome}`}
          onClick={() => acoes.excluir?.(pessoa)}
          className="not-disabled:hover:bg-red-50 not-disabled:hover:text-red-700"
        >
          <IconeDaLista nome="excluir" />
        </BotaoIcone>
      )}
    </div>
  )
}

function BotaoDeConcluir({ pessoa, ocupada, hoje, acoes: { concluirSaida } }: PropsDaPessoa) {
  // Uses the same strict limit as the exit mark: the button shows up the day after the last day,
  // together with "Saiu em", and not on the day itself.
  if (!concluirSaida || !pessoa.saida || pessoa.saida >= hoje) return null
  // Disabled while this person's dismissal is being concluded, so a second click cannot start it
  // again.
  return (
    <Botao
      variante="escritorio"
      disabled={ocupada}
      icone={<FileClock aria-hidden size={14} />}
      onClick={() => concluirSaida(pessoa)}
    >
      {ocupada ? 'Concluindo…' : 'Concluir desligamento'}
    </Botao>
  )
}

/**
 * The value may be cut off by truncate, so plain text is repeated in the title; other nodes have
 * no text to put there.
 */
const Fato = ({ rotulo, children }: { rotulo: string; children: ReactNode }) => (
  <div className="min-w-0">
    <dt className="text-xs text-slate-500">{rotulo}</dt>
    <dd className="truncate text-slate-800" title={typeof children === 'string' ? children : undefined}>
      {children}
    </dd>
  </div>
)

/**
 * A null posto and an empty one mean different things here: null gives a dash, empty gives
 * "Reserva técnica". The client is added after a dot only when there is one, so an empty posto
 * with client "X" reads "Reserva técnica · X". A closed contract hides both.
 */
const lotacaoDa = ({ desligada, posto, cliente }: PessoaDaLista): string =>
  desligada
    ? 'Contrato encerrado'
    : [posto === null ? '—' : posto || 'Reserva técnica', cliente].filter(Boolean).join(' · ')

const admissaoDa = ({ ficha }: PessoaDaLista): string => diaBr(ficha.admissao ?? '') || 'Não informada'

/**
 * Only one border applies, in order of priority: selected, dismissed, expired document. A selected
 * person with an expired document therefore shows the selection border, and the expiry is still
 * told by its mark. The faded look is separate and stays on a dismissed person even when selected.
 */
const moldura = ({ desligada, docVencido }: PessoaDaLista, marcada: boolean) =>
  juntarClasses(
    marcada
      ? 'border-marca-500 ring-1 ring-marca-500'
      : desligada
        ? 'border-slate-300'
        : docVencido && 'border-red-300',
    desligada && 'apagado',
  )

export const CartaoDaPessoa = memo(function CartaoDaPessoa(props: PropsDaPessoa) {
  const { pessoa, hoje, marcada, frequencias } = props
  // Three outcomes matter below: null leaves out the month's bars, undefined still draws them but
  // without a month, and a value fills both the bars and today's mark.
  const frequencia = useFrequenciaDoMes(pessoa.ficha, pessoa.lotacao, frequencias)
  return (
    <article className={juntarClasses('cartao @container flex h-full flex-col gap-3 p-3.5', moldura(pessoa, marcada))}>
      <div className="flex flex-wrap items-start justify-end gap-x-3">
        <Marcar {...props} />
        <FotoDaPessoa pessoa={pessoa} tamanho={44} />
        <div className="min-w-0 flex-1 basis-28">
          <NomeDaPessoa {...props} />
          <IdentidadeDaPessoa pessoa={pessoa} />
        </div>
        <Botoes {...props} />
      </div>
      <Marcas {...props} frequencia={frequencia} />
      <dl className="mt-auto grid grid-cols-2 gap-x-3 gap-y-2 text-sm @max-md:*:first:col-span-2 @md:grid-cols-[minmax(0,1.6fr)_minmax(0,1fr)_minmax(0,1fr)]">
        <Fato rotulo="Lotação">{lotacaoDa(pessoa)}</Fato>
        <Fato rotulo="Admissão">{admissaoDa(pessoa)}</Fato>
        <Fato rotulo="Tempo de casa">{tempoDeCasaDaFicha(pessoa.ficha, hoje)}</Fato>
      </dl>
      {frequencia !== null && <BarrasDoMes mes={frequencia?.mes} hoje={hoje} />}
      <BotaoDeConcluir {...props} />
    </article>
  )
})

/**
 * The compact layout asks for the short marks and leaves out the month's bars and the tenure. On
 * narrow screens the columns drop out in turn, first admission, then lotação, then the buttons;
 * the name still opens the ficha, and the button to conclude a dismissal stays because it sits
 * with the marks.
 */
export const LinhaDaPessoa = memo(function LinhaDaPessoa(props: PropsDaPessoa) {
  const { pessoa, marcada, frequencias } = props
  const frequencia = useFrequenciaDoMes(pessoa.ficha, pessoa.lotacao, frequencias)
  return (
    <article
      className={juntarClasses(
        'flex items-center gap-3 border-b border-slate-100 bg-white px-3 py-1.5 text-sm hover:bg-slate-50',
        marcada && 'bg-marca-50 hover:bg-marca-50',
        pessoa.desligada && 'apagado',
      )}
    >
      <Marcar {...props} />
      <FotoDaPessoa pessoa={pessoa} tamanho={28} />
      <div className={COLUNAS_DA_LINHA.nome}>
        <NomeDaPessoa {...props} />
        <IdentidadeDaPessoa pessoa={pessoa} />
      </div>
      <div className={juntarClasses(COLUNAS_DA_LINHA.estados, 'flex flex-col items-start gap-1')}>
        <Marcas {...props} frequencia={frequencia} curtas />
        <BotaoDeConcluir {...props} />
      </div>
      <span className={juntarClasses(COLUNAS_DA_LINHA.lotacao, 'truncate text-slate-700 max-md:hidden')}>
        {lotacaoDa(pessoa)}
      </span>
      <span
        className={juntarClasses(
          COLUNAS_DA_LINHA.admissao,
          'truncate text-right text-slate-700 tabular-nums max-lg:hidden',
        )}
      >
        {admissaoDa(pessoa)}
      </span>
      <div className={juntarClasses(COLUNAS_DA_LINHA.botoes, 'flex justify-end max-sm:hidden')}>
        <Botoes {...props} />
      </div>
    </article>
  )
})
