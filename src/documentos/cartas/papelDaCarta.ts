/*
 * Builds the printable sheet of a letter from the data stored in it. papelDaCarta picks the
 * signature block first, then lets corpoDaVia write the body once, or twice when two copies are
 * wanted, and passes everything to montarPapel. Typed values are escaped at the point where they
 * enter the HTML, so the helpers expect raw text and a value escaped earlier would show its
 * entities. The length of the texts decides how dense the layout is.
 */
import { horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import {
  assinaturasDoPapel,
  dataDoPapel,
  lugaresDeAssinatura,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { comPontos } from '@/data/texto/basico'
import type { CartaDeApresentacao } from '../tipos'
import { numeroDaCarta, textoDoMotivo } from './motivosDaCarta'

const TIPO = 'carta-apresentacao'
/**
 * The number is passed along with the key, already padded, for texts that mention it.
 */
const textoDa = ({ numero }: Pick<CartaDeApresentacao, 'numero'>, chave: string) =>
  textoDoPapel(TIPO, chave, { numero: numeroDaCarta(numero) })

const RESPOSTAS = {
  assinatura: 'assinatura eletrônica',
  ciencia: 'ciência eletrônica',
  testemunha: 'assinatura eletrônica, como testemunha',
} as const

/** Quem responde no envelope, na ordem em que os lugares saem no papel. */
export interface LugarDaCarta {
  papel: 'empresa' | 'colaborador' | 'cliente' | 'outro'
  resposta: keyof typeof RESPOSTAS
  nome: string
  cargo: string
}

/** O nome e a linha de baixo de um lugar de assinatura. */
export function assinaturaDoLugar(
  lugar: LugarDaCarta,
  carta: Pick<CartaDeApresentacao, 'numero' | 'empresa' | 'destinatario'>,
): { nome: string; dica: string } {
  const { empresa, destinatario } = carta
  const nome = lugar.nome.trim()
  const cargo = lugar.cargo.trim()
  // A stored answer kind outside the table reads as a plain signature instead of printing
  // 'undefined'.
  const resposta = RESPOSTAS[lugar.resposta] ?? RESPOSTAS.assinatura
  // The line below the name uses the job title and company name, and falls back to the standard
  // text when comPontos gives nothing.
  if (lugar.papel === 'empresa')
    return {
      nome: `Pela empresa: ${nome}`,
      dica: `${comPontos(cargo, empresa.nome) || textoDa(carta, 'assinaturaEmpresa')} — ${resposta}`,
    }
  if (lugar.papel === 'colaborador') return { nome, dica: `${textoDa(carta, 'assinaturaColaborador')} — ${resposta}` }
  if (lugar.papel === 'cliente') {
    const cliente = destinatario.nome || 'Cliente'
    // A client who only acknowledges has received the letter, not signed it, so this case leaves
    // before the signature wording and drops the job title.
    if (lugar.resposta === 'ciencia')
      return { nome: `Recebido por: ${nome}`, dica: `${cliente} — confirmação de recebimento eletrônica` }
    const quem = lugar.resposta === 'testemunha' ? 'Testemunha' : 'Pelo cliente'
    return { nome: `${quem}: ${nome}`, dica: `${comPontos(cargo, cliente)} — ${resposta}` }
  }
  // Left for 'outro': the witness note joins the job title, and 'Participante' stands in when
  // there is neither.
  return {
    nome,
    dica: `${comPontos(cargo, lugar.resposta === 'testemunha' && 'Testemunha') || 'Participante'} — ${resposta}`,
  }
}

/** Quanto o texto passa do que cabe à vontade numa folha. */
export function excessoDeTextoDaCarta(carta: CartaDeApresentacao): number {
  // Each pair is a text and the length it may have at no cost. A post name of 60 characters
  // against 45 adds 15; with a 200-character note and nothing else over, the total is 215.
  const { destinatario, pessoa, empresa, motivoCancelamento = '' } = carta
  const confortaveis: [escrito: string | undefined, cabe: number][] = [
    [destinatario.nome, 45],
    [destinatario.posto, 45],
    [destinatario.endereco, 70],
    [destinatario.aosCuidados, 45],
    [pessoa.nome, 40],
    [pessoa.funcao, 40],
    [empresa.nome, 45],
    [empresa.endereco, 70],
    [carta.motivoOutro, 20],
    [carta.horario, 20],
    [carta.escala, 12],
  ]
  // Clamped at zero, so a short field cannot make up for a long one.
  const sobras = confortaveis.map(([escrito = '', cabe]) => Math.max(0, escrito.length - cabe))
  // The cancellation notice takes room even without a reason, hence the fixed 110. Cancelling the
  // letter of 215 with a 50-character reason brings it to 375.
  const cancelamento = carta.situacao === 'cancelada' ? 110 + motivoCancelamento.length : 0
  // The note counts in full from its first character, since the sum starts with it.
  return sobras.reduce((soma, sobra) => soma + sobra, (carta.observacao ?? '').length + cancelamento)
}

/**
 * The comparison is strict: 260 still gets the roomy layout, 261 the compact one.
 */
const EXCESSO_DA_FOLHA_COMPACTA = 260

const ESTILO = `
.carta-pessoa{display:flex;gap:14px;align-items:flex-start}
.carta-pessoa>div{flex:1;min-width:0}
.carta-pessoa img{width:84px;height:112px;object-fit:cover;border:1px solid #cbd5e1;border-radius:4px}
.carta-local{margin:14px 0 4px;text-align:right}`

/** Três lado a lado: numa folha só cabem os de todos os que respondem. */
const ESTILO_DE_MUITOS_LUGARES = `
.lugares-assin{gap:4mm 6mm;padding-top:5mm}
.lugar-assin{flex-basis:58mm;justify-content:flex-start}`

/**
 * Escapes both cells, so callers pass raw text.
 */
const linhaDaTabela = ([rotulo, valor]: readonly [string, string]) =>
  `<tr><td style="width:34%">${escaparHtml(rotulo)}</td><td><b>${escaparHtml(valor)}</b></td></tr>`

/**
 * Rows without a value are dropped, so a letter with no schedule prints no empty 'Horário' line.
 */
const tabela = (linhas: readonly (readonly [string, string])[]): string =>
  tabelaDoPapel([], linhas.filter(([, valor]) => valor).map(linhaDaTabela))

/**
 * Absent blocks become falsy entries and are filtered out before joining, which keeps words like
 * 'false' off the paper. The signatures arrive as ready HTML because both copies share them. An
 * empty nomeDaVia prints no copy heading.
 */
function corpoDaVia(carta: CartaDeApresentacao, assinaturas: string, nomeDaVia = ''): string {
  const { destinatario, pessoa, empresa } = carta
  const paraQuem = [
    `Para <b>${escaparHtml(destinatario.nome)}</b>`,
    escaparHtml(destinatario.posto),
    escaparHtml(destinatario.endereco),
    destinatario.aosCuidados && `A/C ${escaparHtml(destinatario.aosCuidados)}`,
  ]
  const dados = tabela([
    ['Nome', pessoa.nome],
    ['Função', pessoa.funcao],
    ['Matrícula', pessoa.matricula],
    ['RG', [pessoa.rg, pessoa.rgOrgao].filter(Boolean).join(' ')],
    ['CPF', pessoa.cpf],
  ])
  const foto = pessoa.fotoUrl && `<img src="${escaparHtml(pessoa.fotoUrl)}" alt="Foto"/>`
  const dia = dataDoPapel(carta.data)
  return [
    nomeDaVia && notaDoPapel(`<b>${escaparHtml(nomeDaVia)}</b>`),
    `<p>${paraQuem.filter(Boolean).join('<br/>')}</p>`,
    `<p>A empresa ${escaparHtml(empresa.nome)} apresenta o(a) colaborador(a) abaixo, que vai trabalhar neste posto.</p>`,
    secaoDoPapel('Colaborador(a)', `<div class="carta-pessoa"><div>${dados}</div>${foto}</div>`),
    secaoDoPapel(
      'No posto',
      tabela([
        ['Motivo', textoDoMotivo(carta.motivo, carta.motivoOutro)],
        ['Período', carta.fim ? `${diaBr(carta.inicio)} a ${diaBr(carta.fim)}` : `a partir de ${diaBr(carta.inicio)}`],
        ['Horário', carta.horario],
        ['Escala', carta.escala],
      ]),
    ),
    carta.observacao && notaDoPapel(textoEscapadoEmHtml(carta.observacao)),
    carta.situacao === 'cancelada' &&
      notaDoPapel(`<b>Carta cancelada.</b> ${textoEscapadoEmHtml(carta.motivoCancelamento)}`, 'atencao'),
    `<p class="carta-local">${escaparHtml([carta.local, dia].filter(Boolean).join(', '))}</p>`,
    assinaturas,
  ]
    .filter(Boolean)
    .join('')
}

/**
 * Places for signing by hand: the company first, then the employee. The client has none here,
 * unlike the electronic version, where the places follow whoever answers.
 */
const assinaturasNoPapel = (carta: CartaDeApresentacao): string =>
  assinaturasDoPapel([
    {
      nome: carta.empresa.nome,
      dicaVazio: textoDa(carta, 'assinaturaEmpresa'),
    },
    {
      nome: carta.pessoa.nome,
      dicaVazio: textoDa(carta, 'assinaturaColaborador'),
    },
  ])

function rodapeDaCarta(carta: CartaDeApresentacao): string {
  const { empresa, emitidaEmISO, emitidaPor } = carta
  const contato = comPontos(empresa.telefone && `Tel. ${empresa.telefone}`, empresa.email)
  // An instant that paraMs cannot read gives false, and the sentence about the issue is left out;
  // the issuer's name is optional inside it.
  const emissao =
    paraMs(emitidaEmISO) !== null &&
    ` Emitida em ${diaBr(paraMs(emitidaEmISO))} às ${horaDoInstante(emitidaEmISO)}${emitidaPor?.nome ? ` por ${emitidaPor.nome}` : ''}.`
  // The fallback to an empty string stops that false from being glued to the footer text. Escaping
  // comes before the join, so the line break remains a tag.
  return [contato, textoDa(carta, 'rodape') + (emissao || '')].filter(Boolean).map(escaparHtml).join('<br/>')
}

interface OpcoesDaCarta {
  marca: Pick<MarcaDoPapel, 'cor' | 'logoDataUrl'>
  /** Duas folhas, a do cliente e a da empresa. */
  vias?: boolean
  /** A que vai para assinar: uma só, com os lugares de quem responde. */
  lugaresEletronicos?: readonly LugarDaCarta[]
  emitidoEm?: unknown
}

export function papelDaCarta(carta: CartaDeApresentacao, opcoes: OpcoesDaCarta): string {
  const { marca, vias, lugaresEletronicos, emitidoEm } = opcoes
  const { empresa, pessoa, motivo, motivoOutro } = carta
  const numero = numeroDaCarta(carta.numero)
  // Electronic places win over vias: asked for both, the result is a single sheet.
  const emDuas = vias && !lugaresEletronicos
  // The marks are numbered from 1 in list order, assinatura_1, assinatura_2 and so on, so the list
  // must keep the order in which the signers are expected; sorting it differently would tie a mark
  // to another person.
  const assinaturas = lugaresEletronicos
    ? lugaresDeAssinatura(
        lugaresEletronicos.map((lugar, i) => ({ marca: `assinatura_${i + 1}`, ...assinaturaDoLugar(lugar, carta) })),
      )
    : assinaturasNoPapel(carta)
  // Stays undefined for a single sheet, and that is what makes the body get built on its own
  // below.
  const paginas = emDuas ? ['via1', 'via2'].map(via => corpoDaVia(carta, assinaturas, textoDa(carta, via))) : undefined
  const sublinha = [empresa.cnpj && `CNPJ ${empresa.cnpj}`, empresa.endereco].filter(Boolean).join('\n')
  // With two copies, corpo repeats the first page and paginas carries both. The badge keeps 26
  // characters, enough for every listed reason (the longest has 24), so only a typed reason can be
  // cut. The tighter signature style enters from the third electronic place on.
  return montarPapel({
    relatorio: TIPO,
    marca: {
      empresa: empresa.nome || 'Empresa',
      cor: marca.cor,
      logoDataUrl: marca.logoDataUrl ?? null,
      sublinha: sublinha || null,
    },
    titulo: textoDa(carta, 'titulo'),
    identificacao: `Nº ${numero}`,
    selo:
      carta.situacao === 'cancelada'
        ? { texto: 'Cancelada', cor: '#b91c1c' }
        : { texto: textoDoMotivo(motivo, motivoOutro).slice(0, 26) },
    corpo: paginas?.[0] ?? corpoDaVia(carta, assinaturas),
    ...(paginas && { paginas, vias: true }),
    rodape: rodapeDaCarta(carta),
    tituloJanela: `Carta de apresentação ${numero} — ${pessoa.nome}`,
    densidade: excessoDeTextoDaCarta(carta) > EXCESSO_DA_FOLHA_COMPACTA ? 'compacta' : 'confortavel',
    estiloExtra: lugaresEletronicos && lugaresEletronicos.length > 2 ? ESTILO + ESTILO_DE_MUITOS_LUGARES : ESTILO,
    emitidoEm,
  })
}
