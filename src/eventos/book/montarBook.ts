/*
 * Builds the team book as an HTML string: an optional cover with totals by function, then one card
 * per person, one or two to a page. linhasDaFicha decides what a card says, fichaDoBook draws it,
 * and montarBook groups the cards and adds the footer. avisosDoBook applies the same age, height
 * and expiry helpers, so a warning matches what will be printed. Nothing here reads the clock: the
 * caller passes agoraMs, from which the day is derived.
 */
import type { Prestador } from '@/cadastro/prestador'
import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso, paraISO } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { layoutDesenhado } from '@/data/papel/faixas'
import { escaparHtml as e } from '@/data/papel/html'
import { layoutDoPapel, type MarcaDoPapel } from '@/data/papel/layouts'
import { compararTexto } from '@/data/texto/basico'
import { respostaEmTexto } from '../ajustes/cadastroExigido'
import { idadeHoje } from '../convite/cadastroPeloLink'
import { VIGILANTE } from '../noite/textosDosLinks'
import type { CampoDeCadastro } from '../tipos'

/**
 * One switch per line of the card; a line switched off is left out completely and not printed
 * blank.
 */
export interface CamposDoBook {
  funcao: boolean
  idade: boolean
  altura: boolean
  cnv: boolean
  reciclagem: boolean
  cpfCompleto: boolean
  telefone: boolean
  endereco: boolean
  /** Os ids dos campos do ambiente. */
  extras: readonly string[]
}

/**
 * CPF, telephone and address start off, so personal data enters the book only when someone ticks
 * it.
 */
export const CAMPOS_DE_SEMPRE: CamposDoBook = {
  funcao: true,
  idade: true,
  altura: true,
  cnv: true,
  reciclagem: true,
  cpfCompleto: false,
  telefone: false,
  endereco: false,
  extras: [],
}

/**
 * extras is a list of ids and not a switch; leaving it out makes mostrar[campo] a boolean for each
 * Escolha.
 */
type Escolha = Exclude<keyof CamposDoBook, 'extras'>

/**
 * Feeds the checkboxes in the window and the privacy note in the footer. An entry with pessoal is
 * marked as personal data there, and its word is what the footer prints, so a new personal field
 * needs it filled in.
 */
export const ESCOLHAS_DO_BOOK: readonly { campo: Escolha; rotulo: string; pessoal?: string }[] = [
  { campo: 'funcao', rotulo: 'Função' },
  { campo: 'idade', rotulo: 'Idade' },
  { campo: 'altura', rotulo: 'Altura' },
  { campo: 'cnv', rotulo: 'CNV do vigilante' },
  { campo: 'reciclagem', rotulo: 'Reciclagem' },
  { campo: 'cpfCompleto', rotulo: 'CPF completo', pessoal: 'CPF' },
  { campo: 'telefone', rotulo: 'Telefone', pessoal: 'telefone' },
  { campo: 'endereco', rotulo: 'Endereço residencial', pessoal: 'endereço' },
]

export interface OpcoesDoBook {
  titulo: string
  /**
   * Null when there is none; it is then left out of the window title.
   */
  identificacao: string | null
  capa: boolean
  apresentacao: string
  porPagina: 1 | 2
  numerar: boolean
  mostrar: CamposDoBook
}

export interface PessoaDoBook {
  prestador: Prestador
  /** A dela neste evento. */
  funcao: string
  /**
   * Takes precedence over the photo in the registration, which is used when this one is blank.
   */
  fotoUrl: string
}

interface LinhaDaFicha {
  rotulo: string
  valor: string
  /**
   * True paints the value in the warning colour; it covers missing data as well as expired or
   * nearly expired dates.
   */
  alerta: boolean
}

const NAO_INFORMADO = 'não informado'

/** Pelo calendário, como na porta: o que vence hoje ainda vale. */
export function textoDeValidade(validade: unknown, hoje: Dia, numero?: string): Omit<LinhaDaFicha, 'rotulo'> {
  // A number made only of spaces adds no prefix.
  const prefixo = numero?.trim() ? `Nº ${numero.trim()} · ` : ''
  // Anything that is not an ISO day ends here and alerts. A number with no date at all still shows
  // the number; a date present but unreadable gives just 'Não informada'.
  if (!ehDiaIso(validade))
    return {
      valor: numero?.trim() && !validade ? `Nº ${numero.trim()} — validade não informada` : 'Não informada',
      alerta: true,
    }
  // Counted from today to the expiry date, so a future date is positive. If no difference can be
  // computed, 0 keeps the line on alert.
  const dias = diasEntre(hoje, validade) ?? 0
  // Strictly below zero: on 20/10, a card dated 19/10 gives -1 and is expired, while one dated
  // 20/10 gives 0 and goes on to the next rule.
  if (dias < 0) return { valor: `${prefixo}VENCIDA em ${diaBr(validade)}`, alerta: true }
  // The thirtieth day is included, so 19/11 seen from 20/10 still alerts and 20/11 does not.
  if (dias <= 30) return { valor: `${prefixo}vence em ${diaBr(validade)} (${dias} dia(s))`, alerta: true }
  return { valor: `${prefixo}em dia até ${diaBr(validade)}`, alerta: false }
}

/** "1,75 m", também de quem escreveu 175; nula para o que não é altura de gente. */
export function alturaDaPessoa({ camposExtras }: Prestador, campos: readonly CampoDeCadastro[]): string | null {
  // Found by the word in its label, in any letter case, because the fields are configurable. Where
  // several match, the first one counts, and renaming the label without that word loses the
  // height.
  const campo = campos.find(({ rotulo }) => /altura/i.test(rotulo))
  // parseFloat stops at a comma and would read "1,75" as 1, so the comma becomes a point first.
  const lida = Number.parseFloat(respostaEmTexto(campo, camposExtras?.[campo?.id ?? '']).replace(',', '.'))
  // From 100 up the number is taken as centimetres: 175 becomes 1.75, while 1.8 is left alone.
  const metros = lida >= 100 ? lida / 100 : lida
  // Text that is not a number gives NaN, which fails both comparisons and so returns null like any
  // height out of range. 1.8 is written "1,80 m".
  return metros >= 1.2 && metros <= 2.5 ? `${metros.toFixed(2).replace('.', ',')} m` : null
}

/**
 * The function in this event wins; without one, the registered functions are joined with commas.
 * The cover counts differently, taking only the first of them.
 */
const funcaoDe = ({ funcao, prestador }: PessoaDoBook) => funcao || prestador.funcoes?.join(', ') || ''

export function linhasDaFicha(
  pessoa: PessoaDoBook,
  mostrar: CamposDoBook,
  campos: readonly CampoDeCadastro[],
  agoraMs: number,
): LinhaDaFicha[] {
  const { prestador: p } = pessoa
  // Converted to a calendar day once, so age and both expiry dates on a card are judged against
  // the same day.
  const hoje = diaNoFuso(agoraMs)
  const idade = idadeHoje(p.dataNascimento, hoje)
  // Missing and empty values are treated alike: both print the standard phrase and raise the
  // alert.
  const linha = (rotulo: string, valor: string | null | undefined): LinhaDaFicha => ({
    rotulo,
    valor: valor || NAO_INFORMADO,
    alerta: !valor,
  })
  // The order here is the printing order, whatever the order in which boxes were ticked. The two
  // expiry lines skip the linha helper because textoDeValidade decides their alert itself, and a
  // filled-in date can still be one to flag.
  const fixas: [Escolha, LinhaDaFicha][] = [
    ['funcao', linha('Função', funcaoDe(pessoa))],
    ['idade', linha('Idade', idade === null ? null : `${idade} anos`)],
    ['altura', linha('Altura', alturaDaPessoa(p, campos))],
    ['cnv', { rotulo: 'CNV (vigilante)', ...textoDeValidade(p.cnvValidade, hoje, p.cnvNumero) }],
    ['reciclagem', { rotulo: 'Reciclagem', ...textoDeValidade(p.reciclagemValidade, hoje) }],
    ['cpfCompleto', linha('CPF', p.cpf)],
    ['telefone', linha('Telefone', p.telefone)],
    ['endereco', linha('Endereço', p.endereco)],
  ]
  // Fixed lines come first, then the chosen extras in the order of campos. An id in extras that
  // matches no field adds nothing.
  return [
    ...fixas.filter(([campo]) => mostrar[campo]).map(([, pronta]) => pronta),
    ...campos
      .filter(({ id }) => mostrar.extras.includes(id))
      .map(campo => linha(campo.rotulo, respostaEmTexto(campo, p.camposExtras?.[campo.id]))),
  ]
}

export interface AvisoDoBook {
  /**
   * The people the warning applies to, in the order of the selection.
   */
  nomes: string[]
  texto: string
}

/** O que se confere antes de mandar: nada disso impede o book de sair. */
export function avisosDoBook(
  pessoas: readonly PessoaDoBook[],
  { mostrar }: Pick<OpcoesDoBook, 'mostrar'>,
  campos: readonly CampoDeCadastro[],
  agoraMs: number,
): AvisoDoBook[] {
  const hoje = diaNoFuso(agoraMs)
  // The two licence warnings concern only people registered as guards, although the lines
  // themselves are printed for whoever is in the book.
  const vigilante = ({ funcoes }: Prestador) => !!funcoes?.includes(VIGILANTE)
  // Each entry holds whether the check applies, who fails it, and the words that follow the count.
  // The checks tied to a line apply only while that line is shown; the photo one applies
  // regardless, since a card has no switch for it.
  const possiveis: [boolean, (p: PessoaDoBook) => boolean, string][] = [
    [true, p => !p.fotoUrl && !p.prestador.fotoUrl, ' sem foto — a página sai com a silhueta.'],
    [
      mostrar.idade,
      p => idadeHoje(p.prestador.dataNascimento, hoje) === null,
      ` sem data de nascimento — a idade sai como "${NAO_INFORMADO}".`,
    ],
    [mostrar.altura, p => alturaDaPessoa(p.prestador, campos) === null, ' sem altura no cadastro.'],
    [
      mostrar.cnv,
      ({ prestador: p }) => vigilante(p) && textoDeValidade(p.cnvValidade, hoje, p.cnvNumero).alerta,
      ' vigilante(s) com CNV vencida, vencendo ou sem validade.',
    ],
    [
      mostrar.reciclagem,
      ({ prestador: p }) => vigilante(p) && textoDeValidade(p.reciclagemValidade, hoje).alerta,
      ' vigilante(s) com a RECICLAGEM vencida, vencendo ou não cadastrada.',
    ],
  ]
  return possiveis.flatMap(([vale, falta, texto]) => {
    const nomes = vale ? pessoas.filter(falta).map(({ prestador }) => prestador.nome) : []
    // A check nobody fails gives no warning. The count is glued to the phrase, so two people
    // without a photo read "2 sem foto". The window uses this text as the list key, so the phrases
    // must stay different from one another.
    return nomes.length ? [{ nomes, texto: `${nomes.length}${texto}` }] : []
  })
}

/** Quanto o cabeçalho e o rodapé desenhados pela empresa tomam da folha. */
function espacoDoLayout(): number {
  // The same key is given to montarPapel as relatorio, so the layout measured here is the one
  // requested for the book. With no custom layout, no extra space is taken.
  const layout = layoutDoPapel('book-pessoas')
  if (!layout) return 0
  const { topo, rodape } = layoutDesenhado(layout)
  // A header costs only what exceeds 240, and the maximum with 0 stops a shorter one from
  // cancelling out the footer. A header of 300 and a footer of 50 give 6 + 5 = 11, enough to make
  // the cards compact.
  return Math.max(0, (topo.altura - 240) / 10) + (rodape?.altura ?? 0) / 10
}

/**
 * Compact begins at the seventh line with two cards per page and at the fifteenth with one. The
 * five default lines stay normal unless the layout takes more than 10. The default argument is
 * evaluated on each call, so the layout is measured again for each card.
 */
const densidadeDaFicha = (linhas: number, porPagina: 1 | 2, espaco = espacoDoLayout()): 'normal' | 'compacta' =>
  espaco > 10 || linhas > (porPagina === 2 ? 6 : 14) ? 'compacta' : 'normal'

/**
 * Inline SVG, so the placeholder needs no request and prints even when a photo cannot be fetched.
 */
const SILHUETA =
  '<svg viewBox="0 0 60 80" aria-hidden="true"><rect width="60" height="80" fill="#e2e8f0"/><circle cx="30" cy="28" r="13" fill="#94a3b8"/><path d="M6 80c0-18 10-30 24-30s24 12 24 30z" fill="#94a3b8"/></svg>'

/**
 * The children of .retrato are stacked in the same box, and the later one lies on top; that is how
 * a photo covers the silhouette. The meia and compacta rules win over the base ones because they
 * name two classes. break-inside keeps a card from being split between two sheets.
 */
const ESTILO = `
.ficha-book{display:flex;gap:18px;align-items:flex-start;break-inside:avoid;padding:10px 0}
.ficha-book .retrato{position:relative;flex:none;width:190px;height:253px;border-radius:6px;overflow:hidden}
.ficha-book .retrato>*{position:absolute;inset:0;width:100%;height:100%;object-fit:cover}
.ficha-book h2{margin:0 0 8px;font-size:20px}
.ficha-book .numero{color:#64748b;font-size:12px}
.ficha-book table{width:100%;border-collapse:collapse}
.ficha-book td{padding:5px 0;border-bottom:1px solid #e2e8f0;vertical-align:top}
.ficha-book td:first-child{width:36%;color:#475569}
.ficha-book .alerta{color:#b45309;font-weight:600}
.ficha-book.meia .retrato{width:150px;height:200px}
.ficha-book.compacta td{padding:2px 0;font-size:11px}
.capa-book{text-align:center;padding-top:60px}
.capa-book .quantas{font-size:72px;font-weight:700;line-height:1}
`

export interface PedidoDoBook {
  pessoas: readonly PessoaDoBook[]
  opcoes: OpcoesDoBook
  campos: readonly CampoDeCadastro[]
  marca: MarcaDoPapel
  agoraMs: number
}

/**
 * i is the position among the selected people, counted from zero over the whole book and not
 * within a page.
 */
function fichaDoBook(pessoa: PessoaDoBook, i: number, { opcoes, campos, agoraMs }: PedidoDoBook): string {
  // Computed before the classes because the number of lines decides whether the card is compact.
  const linhas = linhasDaFicha(pessoa, opcoes.mostrar, campos, agoraMs)
  const foto = pessoa.fotoUrl || pessoa.prestador.fotoUrl
  const classes = [
    'ficha-book',
    opcoes.porPagina === 2 && 'meia',
    densidadeDaFicha(linhas.length, opcoes.porPagina) === 'compacta' && 'compacta',
  ]
  // Label and value are both escaped, since either may hold text typed by people.
  const tabela = linhas.map(
    ({ rotulo, valor, alerta }) =>
      `<tr><td>${e(rotulo)}</td><td${alerta ? ' class="alerta"' : ''}>${e(valor)}</td></tr>`,
  )
  // Four digits with leading zeros: i = 0 gives 0001 and i = 11 gives 0012.
  const numero = opcoes.numerar ? `<span class="numero">${String(i + 1).padStart(4, '0')}</span>` : ''
  // A que não carrega deixa à vista a silhueta de trás.
  const imagem = foto ? `<img src="${e(foto)}" alt=""/>` : ''
  // The silhouette must come before the image in the markup, or it would cover the photo. Unused
  // class entries are false and are filtered out before joining.
  return `<section class="${classes.filter(Boolean).join(' ')}"><div class="retrato">${SILHUETA}${imagem}</div><div style="flex:1">${numero}<h2>${e(pessoa.prestador.nome)}</h2><table>${tabela.join('')}</table></div></section>`
}

function capaDoBook({ pessoas, opcoes }: PedidoDoBook): string {
  const porFuncao = new Map<string, number>()
  for (const pessoa of pessoas) {
    // One function per person, so the rows of the table add up to the large total above it.
    // Joining several functions here would create rows for combinations.
    const funcao = pessoa.funcao || pessoa.prestador.funcoes?.[0] || 'Sem função definida'
    porFuncao.set(funcao, (porFuncao.get(funcao) ?? 0) + 1)
  }
  // Largest group first, with ties settled by name so that the same team gives the same table.
  const linhas = [...porFuncao]
    .sort(([a, quantasA], [b, quantasB]) => quantasB - quantasA || compararTexto(a, b))
    .map(([funcao, quantas]) => `<tr><td>${e(funcao)}</td><td class="dir">${quantas}</td></tr>`)
  // The const assertion keeps 'direita' as a literal type; in this separate variable it would
  // otherwise widen to string.
  const colunas = [{ cabecalho: 'Função' }, { cabecalho: 'Pessoas', alinhamento: 'direita' as const }]
  const apresentacao = opcoes.apresentacao.trim()
  // The introduction is escaped and, when blank after trimming, its paragraph is left out.
  return `<div class="capa-book"><p class="quantas">${pessoas.length}</p><p>pessoa(s) nesta equipe</p>${apresentacao ? `<p>${e(apresentacao)}</p>` : ''}</div>${tabelaDoPapel(colunas, linhas)}`
}

export function montarBook(pedido: PedidoDoBook): string {
  const { pessoas, opcoes, marca, agoraMs } = pedido
  // Cards are drawn before being split into pages, so the numbering runs on from one page to the
  // next.
  const fichas = pessoas.map((pessoa, i) => fichaDoBook(pessoa, i, pedido))
  // Rounded up so an incomplete last page is kept: five cards in twos give three pages, sliced 0
  // to 2, 2 to 4 and 4 to 6, the last with one card. With no people there are no pages.
  const paginas = Array.from({ length: Math.ceil(fichas.length / opcoes.porPagina) }, (_, i) =>
    fichas.slice(i * opcoes.porPagina, (i + 1) * opcoes.porPagina).join(''),
  )
  // Collects the words of the personal fields that are switched on. An empty result selects the
  // footer saying that CPF, telephone and address are absent, so this list must keep matching what
  // the cards print.
  const pessoais = ESCOLHAS_DO_BOOK.flatMap(({ campo, pessoal }) => (pessoal && opcoes.mostrar[campo] ? [pessoal] : []))
  // The content travels in paginas and corpo stays empty. The cover, when wanted, is simply the
  // first page, and it takes no number because numbering belongs to the cards.
  return montarPapel({
    relatorio: 'book-pessoas',
    marca,
    titulo: opcoes.titulo,
    identificacao: opcoes.identificacao,
    selo: { texto: `${pessoas.length} pessoa(s)` },
    corpo: '',
    paginas: [...(opcoes.capa ? [capaDoBook(pedido)] : []), ...paginas],
    folhaPorPagina: true,
    estiloExtra: ESTILO,
    rodape: `Emitido em ${dataHoraBr(paraISO(agoraMs))} a partir do cadastro vivo da equipe. ${
      pessoais.length
        ? `<b>Contém dado pessoal (${pessoais.join(', ')}).</b> Enviar apenas a quem tem finalidade legítima para recebê-lo (LGPD).`
        : 'Sem CPF, telefone ou endereço: o cliente identifica quem vem sem receber a ficha das pessoas (LGPD).'
    }`,
    tituloJanela: [opcoes.titulo, opcoes.identificacao].filter(Boolean).join(' — '),
  })
}
