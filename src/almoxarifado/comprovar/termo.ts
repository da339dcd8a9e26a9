/*
 * Builds the printed term in which a person takes responsibility for company assets, and opens it
 * for printing. One asset gets a sheet with its fields and several get a table, but both hand
 * their parts to montarTermo, which adds the confirmation and the signatures and stitches two
 * copies together. imprimirTermoDoLote is the entry from the screen: it opens the window,
 * completes the person's data, turns the step's result into the paper's confirmation and passes
 * everything to termoDosBens. The blocks are HTML strings, so values from the data are escaped
 * where they are placed in markup here.
 */
import { hoje } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import {
  assinaturasDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { costurarPapeis, montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type ColunaDeRegistros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import type { TermoDoLote } from '../bens/moverEmLote'
import type { MarcaDe } from '../dados/useMarcaDaEmpresa'
import type { RegrasDoPatrimonio } from '../patrimonio/regrasDoPatrimonio'
import { fraseDoRostoNoPapel, resumoDaComprovacao } from '../saldos/comprovacao'
import type { Ativo } from '../tipos'
import { blocoDaConfirmacao, type ConfirmacaoDoPapel } from './confirmacaoNoPapel'
import type { ResultadoDoPasso } from './decisaoDoRosto'
import { lerQuemRecebe } from './lerQuemRecebe'
import { textoDoTermo } from './textoDoTermo'

/**
 * Without condicao, the paper prints CONDICAO_PADRAO.
 */
export interface BemNoTermo {
  ativo: Ativo
  condicao?: string | null
}

export interface QuemRecebeOBem {
  nome: string
  cpf?: string | null
  matricula?: string | null
  funcao?: string | null
}

/**
 * What a delivery has in common whether it covers one asset or many; the two exported types below
 * add the assets.
 */
interface EntregaDoTermo {
  pessoa: QuemRecebeOBem
  posto: string | null
  observacao?: string | null
  /**
   * When absent, the signature block gets no drawn image, only the label and hint for an empty
   * signature.
   */
  assinaturaDataUrl?: string | null
  entreguePor?: string | null
  /** O da empresa, em `config/patrimonio`; sem ele, vale o da casa. */
  texto?: string | null
  marca: MarcaDoPapel
  /**
   * The issue time in the footer, and also the time of receipt when recebidoEm is absent.
   */
  agoraMs: number
  /** Ausente, recebe-se agora. */
  recebidoEm?: string
  confirmacao?: ConfirmacaoDoPapel | null
}

export type DadosDoTermo = EntregaDoTermo & BemNoTermo
export type DadosDoTermoDeVarios = EntregaDoTermo & { itens: readonly BemNoTermo[] }

const TRACO = '—'
const CONDICAO_PADRAO = 'bom'
const MAXIMO_NA_FRASE = 6

/**
 * Drops null, undefined and empty strings, so a missing part leaves no stray space.
 */
const juntos = (...textos: (string | null | undefined)[]): string => textos.filter(Boolean).join(' ')

/** Quem recebe o quê. */
export function declaracaoDoTermo(
  nome: string | null | undefined,
  bens: readonly Pick<Ativo, 'patrimonio' | 'categoria'>[],
): string {
  // With both fields an asset reads "PAT-1 (Rádio HT)"; with one, just that one. An asset with
  // neither is removed before counting, so it does not enter the "e mais" number.
  const nomes = bens
    .map(({ patrimonio, categoria }) =>
      patrimonio && categoria ? `${patrimonio} (${categoria})` : patrimonio || categoria,
    )
    .filter(Boolean)
  // Eight names give resto 2: six are listed, then " e mais 2". With six or fewer, resto is zero
  // or negative and nothing is added.
  const resto = nomes.length - MAXIMO_NA_FRASE
  const lista = nomes.slice(0, MAXIMO_NA_FRASE).join('; ') + (resto > 0 ? ` e mais ${resto}` : '')
  // "tudo" is left out only for exactly one name. An empty list has length 0, so it reads "os bens
  // da lista" and keeps "tudo".
  return `${nome?.trim() || 'A pessoa'} recebe ${lista || 'os bens da lista'} e se compromete a devolver ${nomes.length === 1 ? '' : 'tudo '}nas mesmas condições.`
}

/** O que quem recebe lê antes de assinar na tela: também o que o termo vai dizer acima da assinatura. */
export const oQueSeAssina = (
  nome: string,
  bens: readonly Pick<Ativo, 'patrimonio' | 'categoria'>[],
  { termoTexto }: Pick<RegrasDoPatrimonio, 'termoTexto'>,
): string => `${declaracaoDoTermo(nome, bens)}\n\n${textoDoTermo(termoTexto)}`

/**
 * Translates the step's result into what the paper prints. temDesenho only shapes the wording; it
 * does not create a confirmation by itself.
 */
export function confirmacaoDoTermo(
  passo: ResultadoDoPasso | null | undefined,
  temDesenho: boolean,
): ConfirmacaoDoPapel | null {
  const { confirmacao, foto = null, motivoSemFoto } = passo ?? {}
  // Null makes montarTermo leave the confirmation block out. A reason for having no photo is
  // enough to keep it, since the paper must then say why.
  if (!confirmacao && !foto && !motivoSemFoto) return null
  const prova = { temFoto: !!foto, temDesenho }
  return {
    texto: fraseDoRostoNoPapel(confirmacao, prova) || (foto ? 'Foto de comprovação tirada no momento da entrega.' : ''),
    fotoDataUrl: foto,
    forma: resumoDaComprovacao(confirmacao, { ...prova, motivoSemFoto }),
  }
}

/**
 * The job is preferred as the supporting line, and the registration number appears only when there
 * is no job.
 */
const destaqueDeQuemRecebe = ({ nome, funcao, matricula }: QuemRecebeOBem) => ({
  rotulo: 'Recebido por',
  valor: nome,
  apoio: funcao || matricula || null,
})

/**
 * Escaping comes before the line breaks are converted; the other way round, the br tags would be
 * escaped and printed as text.
 */
const notaDaDeclaracao = (texto: string | null | undefined): string =>
  notaDoPapel(escaparHtml(textoDoTermo(texto)).replaceAll('\n', '<br/>'))

/**
 * The first block is the receiver's and the second the company's, which falls back to "Pela
 * empresa" when nobody is named as handing over.
 */
function assinaturas({ pessoa, assinaturaDataUrl, entreguePor, marca, agoraMs, recebidoEm }: EntregaDoTermo): string {
  const { nome, cpf, matricula, funcao } = pessoa
  // An empty string when the person has neither document.
  const documentos = juntos(cpf && `CPF ${cpf}`, matricula && `Matrícula ${matricula}`)
  return assinaturasDoPapel([
    {
      nome,
      cargo: funcao ?? null,
      rubricaDataUrl: assinaturaDataUrl ?? null,
      rotuloVazio: nome,
      dicaVazio: documentos,
      detalhes: [documentos, `Recebido em ${dataHoraBr(recebidoEm ?? agoraMs)}`],
    },
    {
      nome: entreguePor || 'Pela empresa',
      rotuloVazio: entreguePor || 'Pela empresa',
      cargo: 'Entrega',
      dicaVazio: `Entrega — ${marca.empresa}`,
      detalhes: [marca.empresa],
    },
  ])
}

interface CorpoDoTermo {
  partes: string[]
  identificacao: string
  /**
   * An estimate of the content's length, used only to choose the density: a fixed 14 for one
   * asset, 10 plus the number of assets for a list.
   */
  linhas: number
  /** "o equipamento" ou "os equipamentos". */
  oQue: string
}

/**
 * The common end of both terms. identificacao goes into the paper's heading data and the window
 * title, and oQue completes the footer sentence.
 */
function montarTermo(dados: EntregaDoTermo, { partes, identificacao, linhas, oQue }: CorpoDoTermo): string {
  // Built once and reused, so the two copies differ only in their seal. The confirmation sits
  // right before the signatures.
  const corpo = [...partes, dados.confirmacao ? blocoDaConfirmacao(dados.confirmacao) : '', assinaturas(dados)].join('')
  const via = (selo: string) =>
    montarPapel({
      relatorio: 'termo-responsabilidade-patrimonio',
      marca: dados.marca,
      titulo: 'Termo de responsabilidade',
      identificacao,
      selo: { texto: selo },
      corpo,
      densidade: densidadePelasLinhas(linhas),
      rodape: `Emitido em ${dataHoraBr(dados.agoraMs)}. Guarde a 1ª via assinada no arquivo da empresa e entregue a 2ª via a quem recebeu ${oQue}.`,
      tituloJanela: `Termo — ${identificacao} — ${dados.pessoa.nome}`,
    })
  // O selo é do papel inteiro, e cada via diz de quem é.
  return costurarPapeis([via('1ª via — empresa'), via('2ª via — quem recebeu')])
}

/** O termo de um bem só, em duas vias. */
export function termoDoBem(dados: DadosDoTermo): string {
  const { ativo, condicao, pessoa, posto, observacao, texto } = dados
  // This marca is the asset's brand; the company's is dados.marca, which montarTermo reads. valor
  // is in cents, and zero prints as a dash just like a missing value.
  const { patrimonio, categoria, marca, modelo, serie, imei, numeroLinha, valorAquisicaoCentavos: valor } = ativo
  // The array order is the printed order. An empty field keeps its row and shows a dash. Labels
  // are literals and go in as they are; only the values are escaped.
  const campos: [string, string | null | undefined][] = [
    ['Tipo', categoria],
    ['Marca / modelo', juntos(marca, modelo)],
    ['Número de série', serie],
    ['IMEI', imei],
    ['Linha telefônica', numeroLinha],
    ['Estado na entrega', condicao || CONDICAO_PADRAO],
    ['Observações', observacao],
  ]
  return montarTermo(dados, {
    partes: [
      destaquesDoPapel([
        { rotulo: 'Patrimônio', valor: patrimonio, apoio: categoria },
        destaqueDeQuemRecebe(pessoa),
        { rotulo: 'Posto', valor: posto || TRACO },
        {
          rotulo: 'Valor de referência',
          valor: valor ? dinheiroDoPapel(valor) : TRACO,
          apoio: valor ? 'valor de aquisição' : null,
        },
      ]),
      secaoDoPapel(
        'O equipamento',
        tabelaDoPapel(
          [{ cabecalho: 'Campo', largura: '30%' }, { cabecalho: 'Valor' }],
          campos.map(
            ([campo, escrito]) => `<tr><td><b>${campo}</b></td><td>${escaparHtml(escrito || TRACO)}</td></tr>`,
          ),
        ),
      ),
      secaoDoPapel('Declaração', notaDaDeclaracao(texto)),
    ],
    identificacao: patrimonio,
    linhas: 14,
    oQue: 'o equipamento',
  })
}

/**
 * celula returns markup, as the bold tag shows, so a new column must escape the asset's text
 * itself. The series column falls back to the IMEI before the dash.
 */
const COLUNAS: readonly ColunaDeRegistros<BemNoTermo>[] = [
  { cabecalho: 'Patrimônio', largura: '16%', celula: ({ ativo }) => `<b>${escaparHtml(ativo.patrimonio)}</b>` },
  {
    cabecalho: 'Tipo, marca e modelo',
    // Filtering first avoids loose separators: without a brand it reads "Rádio HT · X1", not
    // "Rádio HT ·  · X1".
    celula: ({ ativo: { categoria, marca, modelo } }) =>
      escaparHtml([categoria, marca, modelo].filter(Boolean).join(' · ')),
  },
  { cabecalho: 'Série', largura: '20%', celula: ({ ativo: { serie, imei } }) => escaparHtml(serie || imei || TRACO) },
  { cabecalho: 'Estado', largura: '11%', celula: ({ condicao }) => escaparHtml(condicao || CONDICAO_PADRAO) },
  {
    cabecalho: 'Valor',
    largura: '14%',
    alinhamento: 'direita',
    celula: ({ ativo: { valorAquisicaoCentavos: valor } }) => (valor ? dinheiroDoPapel(valor) : TRACO),
  },
]

/** O de uma lista de bens; o de uma lista de um é o do bem. */
export function termoDosBens(dados: DadosDoTermoDeVarios): string {
  // The delivery is separated from the list so it can be joined to a single asset in the shape
  // termoDoBem takes.
  const { itens, ...entrega } = dados
  // Only a list of exactly one goes to the sheet; an empty list stays on the table path.
  if (itens.length === 1) return termoDoBem({ ...entrega, ...itens[0]! })
  // A missing value counts as zero and NaN or infinity is dropped, so one bad record cannot spoil
  // the total: 100_00, null and 250_00 give 350_00, that is R$ 350,00.
  const valores = itens.map(({ ativo }) => ativo.valorAquisicaoCentavos ?? 0).filter(Number.isFinite)
  const soma = valores.reduce((total, valor) => total + valor, 0)
  const { pessoa, posto, texto, observacao } = dados
  return montarTermo(dados, {
    partes: [
      destaquesDoPapel([
        { rotulo: 'Equipamentos', valor: `${itens.length}` },
        destaqueDeQuemRecebe(pessoa),
        { rotulo: 'Posto', valor: posto || TRACO },
        {
          rotulo: 'Valor de referência',
          valor: soma ? dinheiroDoPapel(soma) : TRACO,
          apoio: soma ? 'soma dos valores de aquisição' : null,
        },
      ]),
      secaoDoPapel('Os equipamentos', tabelaDeRegistros(COLUNAS, itens, '')),
      secaoDoPapel(
        'Declaração',
        notaDaDeclaracao(texto) + (observacao ? notaDoPapel(escaparHtml(`Observações: ${observacao}`)) : ''),
      ),
    ],
    identificacao: `${itens.length} equipamentos`,
    linhas: 10 + itens.length,
    oQue: 'os equipamentos',
  })
}

export interface ContextoDoTermo {
  /** O que a tela já sabe de cada um, para quando a ficha não se consegue ler. */
  pessoas: readonly { id: string; matricula?: string | null; cargo?: string | null; empresaId?: string | null }[]
  /**
   * Passed on as the company's signatory.
   */
  entreguePor?: string | null
  termoTexto?: string | null
  marcaDe: MarcaDe
}

/** O termo dos bens que acabaram de mudar de mãos. Chama-se no clique; responde a frase do que não deu certo, ou nulo. */
export async function imprimirTermoDoLote(
  termo: TermoDoLote<ResultadoDoPasso>,
  contexto: ContextoDoTermo,
): Promise<string | null> {
  // Opened before the first await: browsers tie pop-ups to the user's click and may block one
  // requested after waiting. It is null both when the paper uses the current screen and when the
  // pop-up was blocked.
  const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
  const { itens, pessoaId, pessoaNome, posto, observacao, assinatura, confirmacao } = termo
  // A person not on the screen's list gives an empty object, so these fields are simply undefined.
  const { matricula, cargo: funcao, empresaId } = contexto.pessoas.find(({ id }) => id === pessoaId) ?? {}
  // A failed read becomes null, and the term is still printed with what the screen knows.
  const ficha = await lerQuemRecebe(pessoaId, hoje()).catch(() => null)
  // Order decides who wins: the record's fields replace the screen's, and the name on the term
  // comes last so nothing replaces it. Spreading a null record adds nothing.
  const pessoa = { matricula, funcao, empresaId, ...ficha, nome: pessoaNome }
  const html = termoDosBens({
    itens,
    pessoa,
    posto,
    observacao,
    assinaturaDataUrl: assinatura,
    entreguePor: contexto.entreguePor,
    texto: contexto.termoTexto,
    marca: contexto.marcaDe(pessoa.empresaId),
    agoraMs: Date.now(),
    confirmacao: confirmacaoDoTermo(confirmacao, !!assinatura),
  })
  return abrirPapel(html, 'o termo', janela)
}
