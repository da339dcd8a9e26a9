/*
 * Turns a settled termination into its printed form, laid out as two copies of the same statement.
 * The exported function prepares the sections, renders them once per copy with that copy's own
 * text variables, and hands both pages to `montarPapel`, whose result it returns. Amounts,
 * entitlements and warnings arrive ready in `r`; the code here chooses wording, order and layout.
 * One line count, `linhasDoTermo`, decides both where the sources of the amounts go and how dense
 * the whole document is.
 */
import { type Dia, idade } from '@/data/calendario/dias'
import {
  type AssinanteDoPapel,
  assinaturasDoPapel,
  dataDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { formatarCnpj } from '@/data/texto/documento'
import type { EntradaDaRescisao, TermoDeRescisao, VerbaDoTermo } from '@/folha/rescisao/termo'
import { ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO } from '@/folha/rescisao/tiposDeDesligamento'

interface DadosDoTermo {
  func: { nome: string; cpf?: string; cargo?: string; dataNasc?: Dia }
  entrada: Pick<EntradaDaRescisao, 'admissao' | 'desligamento' | 'motivo'>
  r: TermoDeRescisao
  empresa?: { nome?: string; cnpj?: string } | null
}

const TIPO = 'termo-rescisao'
/** Cada verba e a sua fonte, juntas; e até três lugares de assinar lado a lado. */
const ESTILO =
  '.assin{flex-basis:46mm}.dados .tem-fonte{break-after:avoid}.dados .tem-fonte td{padding-bottom:0;border-bottom:0}.dados .fonte td{padding-top:0}.dados .fonte{color:#94a3b8;font-size:10px}'
/**
 * Takes plain text and escapes it itself: markup passed in would come out as literal characters.
 */
const cinza = (conteudo: string) => `<span style="color:#64748b">${escaparHtml(conteudo)}</span>`
const emLista = (frases: readonly string[]) => frases.map(frase => `• ${escaparHtml(frase)}`).join('<br>')

function tabelaDoContrato({ func, entrada }: DadosDoTermo): string {
  // The cells enter the row as raw HTML, so free text is escaped here, one by one. Their order
  // must match the five headers below.
  const celulas = [
    `<b>${escaparHtml(func.nome)}</b>${func.cpf ? `<br>${cinza(`CPF ${func.cpf}`)}` : ''}`,
    escaparHtml(func.cargo || '—'),
    dataDoPapel(entrada.admissao),
    dataDoPapel(entrada.desligamento),
    `<b>${escaparHtml(ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO[entrada.motivo])}</b>`,
  ]
  return tabelaDoPapel(
    ['Colaborador', 'Cargo', 'Admissão', 'Afastamento', 'Motivo'].map(cabecalho => ({ cabecalho })),
    [`<tr>${celulas.map(celula => `<td>${celula}</td>`).join('')}</tr>`],
  )
}

function linhasDaVerba({ rotulo, referencia, tipo, centavos, fonte }: VerbaDoTermo, fonteAoLado: boolean): string {
  // A deduction is told apart by parentheses, not by a minus sign: 15000 centavos of type
  // `desconto` print as the formatted amount between ( and ).
  const valor = tipo === 'desconto' ? `(${dinheiroDoPapel(centavos)})` : dinheiroDoPapel(centavos)
  const verba = escaparHtml(rotulo) + (fonte && fonteAoLado ? ` <span class="fonte">${escaparHtml(fonte)}</span>` : '')
  const celulas = `<td>${verba}</td><td>${cinza(referencia)}</td><td class="dir">${valor}</td>`
  // A source placed below takes a second row. The classes `tem-fonte` and `fonte` are what
  // `ESTILO` relies on to keep the pair on one page and without a line between them.
  return fonte && !fonteAoLado
    ? `<tr class="tem-fonte">${celulas}</tr><tr class="fonte"><td colspan="3">${escaparHtml(fonte)}</td></tr>`
    : `<tr>${celulas}</tr>`
}

/** O que muda de um termo para outro. Com linhas a menos, a declaração e as assinaturas sairiam sozinhas noutra folha. */
const linhasDoTermo = ({ verbas, direitos, avisos }: TermoDeRescisao): number =>
  verbas.length + verbas.filter(({ fonte }) => fonte).length + direitos.length + new Set(avisos).size

/** Com mais do que isto, nem na letra menor cabem as fontes por baixo das verbas. */
const CABEM_COM_AS_FONTES = 22

function tabelaDasVerbas(r: TermoDeRescisao): string {
  // Ten amounts, eight of them with a source, three entitlements and two distinct warnings make
  // 23, above 22, so the sources move beside the labels. The other two columns then shrink from
  // 48% to 30% of the width, which leaves the label the room it needs.
  const fonteAoLado = linhasDoTermo(r) > CABEM_COM_AS_FONTES
  return tabelaDoPapel(
    [
      { cabecalho: 'Verba' },
      { cabecalho: 'Referência', largura: fonteAoLado ? '17%' : '28%' },
      { cabecalho: 'Valor', alinhamento: 'direita', largura: fonteAoLado ? '13%' : '20%' },
    ],
    r.verbas.map(verba => linhasDaVerba(verba, fonteAoLado)),
    `<tr><td colspan="2"><b>Líquido a receber</b></td><td class="dir"><b>${dinheiroDoPapel(r.liquidoCentavos)}</b></td></tr>`,
  )
}

const lugarDeAssinar = (assinante: AssinanteDoPapel): AssinanteDoPapel => ({ ...assinante, dicaVazio: assinante.cargo })

const MAIORIDADE = 18

/** Quem recebe e dá a quitação: a pessoa, com o responsável se ainda é menor; de quem morreu, os dependentes ou sucessores. */
function quemDaQuitacao({ func, entrada }: DadosDoTermo): AssinanteDoPapel[] {
  // Death comes before the age check: neither the employee nor a guardian can sign, whatever the
  // age was.
  if (entrada.motivo === 'morte-do-empregado')
    return [{ nome: 'Dependente habilitado ou sucessor', cargo: 'assinatura, nome e CPF' }]
  const pessoa = { nome: func.nome, cargo: func.cargo || 'Colaborador' }
  // Age counts on the day of leaving, not on the day of printing. The noon matters: a bare date is
  // read as midnight UTC and, west of Greenwich, would fall on the day before.
  const anos = idade(func.dataNasc, new Date(`${entrada.desligamento}T12:00:00`))
  // With an unknown age (`null`) the person signs alone, as does someone who is exactly 18 that
  // day.
  return anos !== null && anos < MAIORIDADE
    ? [pessoa, { nome: 'Responsável legal', cargo: 'assinatura, nome e CPF (CLT, art. 439)' }]
    : [pessoa]
}

/** Em duas vias: a de quem sai e a da empresa. */
export function papelDoTermoDeRescisao(dados: DadosDoTermo, marca: MarcaDoPapel): string {
  const { func, entrada, r, empresa } = dados
  // An empty name falls back to the brand's, just like a missing one. Texts, signature and header
  // share this result, so they agree on who the employer is.
  const nomeDaEmpresa = empresa?.nome || marca.empresa
  const desligamento = dataDoPapel(entrada.desligamento)
  const liquido = dinheiroDoPapel(r.liquidoCentavos)
  const variaveis = { colaborador: func.nome, desligamento, empresa: nomeDaEmpresa, liquido }
  const multa = { rotulo: 'Multa do FGTS', valor: dinheiroDoPapel(r.multaFgtsCentavos), apoio: 'depositada na conta' }
  // A function, not a ready object, because the texts depend on the copy being rendered. Empty
  // lists give an empty section instead of a title with nothing under it. Repeated warnings are
  // printed once, and `linhasDoTermo` counts them the same way; change both together.
  const secoesCom = (texto: (chave: string) => string) => ({
    destaques: destaquesDoPapel([
      { rotulo: 'Líquido', valor: liquido },
      ...(r.multaFgtsCentavos > 0 ? [multa] : []),
      { rotulo: 'Pagar até', valor: dataDoPapel(r.pagarAteISO), apoio: 'art. 477 §6º' },
    ]),
    contrato: secaoDoPapel(texto('secaoContrato'), tabelaDoContrato(dados)),
    verbas: secaoDoPapel(texto('secaoVerbas'), tabelaDasVerbas(r)),
    direitos: r.direitos.length
      ? notaDoPapel(`<b>${escaparHtml(texto('tituloDireitos'))}</b><br>${emLista(r.direitos)}`, 'ok')
      : '',
    avisos: r.avisos.length ? notaDoPapel(`<b>Atenção:</b><br>${emLista([...new Set(r.avisos)])}`, 'atencao') : '',
    declaracao: notaDoPapel(textoEmHtml(texto('declaracaoQuitacao'))),
    assinaturas: assinaturasDoPapel(
      [...quemDaQuitacao(dados), { nome: nomeDaEmpresa, cargo: 'Empregador' }].map(lugarDeAssinar),
    ),
  })
  // `via` and `para` are added to the shared variables here, so the texts can name the copy and
  // its recipient. The opening note stays outside the body built from the sections.
  function umaVia(via: string, para: string): string {
    const daVia = { ...variaveis, via, para }
    const texto = (chave: string) => textoDoPapel(TIPO, chave, daVia)
    const assinar = (livre: AssinanteDoPapel) => assinaturasDoPapel([lugarDeAssinar(livre)])
    return notaDoPapel(textoEmHtml(texto('textoDaVia'))) + montarCorpoDoPapel(TIPO, secoesCom(texto), daVia, assinar)
  }
  const deQuemSai = entrada.motivo === 'morte-do-empregado' ? 'Dependentes' : 'Colaborador'
  // Title and footer serve both pages, so their variables name both copies and both recipients.
  const nasDuas = { ...variaveis, via: '1ª e 2ª', para: `${deQuemSai} e Empresa` }
  const paginas = [umaVia('1ª', deQuemSai), umaVia('2ª', 'Empresa')]
  // The density is reckoned over the two copies: 20 variable lines give 2 × 20 + 4 = 44. The CNPJ
  // line joins the brand when there is a number to show.
  return montarPapel({
    relatorio: TIPO,
    marca: {
      ...marca,
      empresa: nomeDaEmpresa,
      ...(empresa?.cnpj && { sublinha: `CNPJ ${formatarCnpj(empresa.cnpj)}` }),
    },
    titulo: textoDoPapel(TIPO, 'titulo', nasDuas),
    identificacao: desligamento,
    selo: { texto: 'Duas vias' },
    corpo: paginas[0]!,
    paginas,
    vias: true,
    tituloJanela: `Rescisão — ${func.nome}`,
    densidade: densidadePelasLinhas(2 * linhasDoTermo(r) + 4),
    estiloExtra: ESTILO,
    rodape: escaparHtml(textoDoPapel(TIPO, 'rodape', nasDuas)),
  })
}
