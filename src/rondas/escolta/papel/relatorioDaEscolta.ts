/*
 * Builds the printable escort report: relatorioDaEscolta joins HTML sections in a fixed order and
 * returns them as the body of a Papel, with title, density and extra style. The flag paraOCliente
 * runs through the whole path: it drops the company's sections and shortens the faces, the events
 * and the sign-off. Section builders return an empty string when they have nothing to show, and
 * the section then disappears with its heading. Table cells and notes take HTML, so plain text has
 * to be escaped by the builder before it is handed over.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import type { LeituraDoRastro } from '@/data/mapa/rastro'
import {
  assinaturasDoPapel,
  type ColunaDoPapel,
  classeDoAlinhamento,
  dataDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { duracaoEmSegundos } from '../../cliente/tempos'
import { desenhoDoTrajeto } from '../../equipe/trajeto/desenho'
import { paradasDoTrajeto } from '../../equipe/trajeto/linhaDoTempo'
import { ehPngDesenhado, termoDaGuarnicaoReduzida, termoDeLiberacao } from '../liberacoes'
import { linhasDaMissao } from '../linhasDaMissao'
import { diferencasNaVolta } from '../partidaEVolta'
import { linhaDoEvento } from '../seguir/linhaDoEvento'
import type { AlertaDeEscolta, Escolta, EventoDeEscolta } from '../tipos'
import { ALERTAS, documentosPorExtenso, ROTULOS_DO_PAPEL, ROTULOS_DO_STATUS, type TipoDeAlerta } from '../vocabulario'

const RELATORIO_ESCOLTA = 'relatorio-escolta'

export interface DadosDoRelatorio {
  escolta: Escolta
  eventos: readonly EventoDeEscolta[]
  alertas: readonly AlertaDeEscolta[]
  /**
   * With fewer than two readings there is no line to draw, and the route section is left out.
   */
  trilha: readonly LeituraDoRastro[]
  /** Em frases simples, sem o que só interessa à empresa. */
  paraOCliente: boolean
  /** Por ficha, o que um `<img>` abre. */
  fotosDosRostos: Readonly<Record<string, string>>
  marca: MarcaDoPapel
}

/**
 * An instant that cannot be read prints as a dash instead of reaching the formatters. For example,
 * 2026-04-10T13:05:00Z prints as 10/04 10:05.
 */
const quando = (instante: string): string =>
  paraMs(instante) === null ? '—' : `${diaEMes(instante)} ${horaDoInstante(instante)}`

/**
 * Values are written into the cells as they come, so the caller must have escaped them. Alignment
 * is matched by position; a value beyond the last column simply gets no column alignment.
 */
const celulas = (colunas: readonly ColunaDoPapel[], valores: readonly string[]): string =>
  `<tr>${valores.map((valor, i) => `<td${classeDoAlinhamento(colunas[i]?.alinhamento)}>${valor}</td>`).join('')}</tr>`

/** As células vêm em HTML. */
const tabela = (colunas: readonly ColunaDoPapel[], linhas: readonly (readonly string[])[]): string =>
  tabelaDoPapel(
    colunas,
    linhas.map(linha => celulas(colunas, linha)),
  )

const coluna = (cabecalho: string): ColunaDoPapel => ({ cabecalho })
const noCentro = (cabecalho: string): ColunaDoPapel => ({ cabecalho, alinhamento: 'centro' })
/**
 * Escapes text for a cell and turns null, undefined or an empty string into a dash, so that a cell
 * is not left blank.
 */
const e = (texto: string | null | undefined): string => escaparHtml(texto || '—')

/** Um caminho de arquivo, sem endereço, não abre em papel nenhum. */
const FOTO_QUE_ABRE = /^(https:\/\/|data:image\/)/

type Rosto = Escolta['rostosNoInicio'][number]

/**
 * Gives the client one sentence, plus the photos when they are allowed, and gives the company a
 * table with each person's time and facial distance. No recorded face means no section at all.
 */
export function rostosNoPapel({ escolta, paraOCliente, fotosDosRostos }: DadosDoRelatorio): string {
  const { rostosNoInicio: rostos, fotoDoRostoNoRelatorio: comFotos } = escolta
  if (!rostos.length) return ''
  // A photo needs both the mission's permission and an address that opens; otherwise the result is
  // an empty string, which the company's table replaces with a dash.
  const foto = ({ funcionarioId, nome }: Rosto): string => {
    const endereco = fotosDosRostos[funcionarioId] ?? ''
    return comFotos && FOTO_QUE_ABRE.test(endereco)
      ? `<img src="${escaparHtml(endereco)}" alt="${escaparHtml(nome)}" style="width:96px;height:96px;object-fit:cover"/>`
      : ''
  }
  if (paraOCliente) {
    // Unreadable times are dropped here. The length check on the next line matters because
    // Math.min with no arguments gives Infinity, which is not an hour. With faces at 10:05 and
    // 10:12, the sentence says 10:05, the earliest.
    const horas = rostos.flatMap(({ em }) => paraMs(em) ?? [])
    const as = horas.length ? ` às ${horaDoInstante(Math.min(...horas))}` : ''
    const gente = `${rostos.length} ${rostos.length === 1 ? 'integrante' : 'integrantes'}`
    return (
      notaDoPapel(`A saída foi confirmada pelo rosto de ${gente} da equipe${as}.`, 'ok') + rostos.map(foto).join(' ')
    )
  }
  // The photo column is added under the same condition as the photo cell in the rows below; change
  // both together, or the headers and cells stop lining up.
  const colunas = [
    coluna('Quem'),
    noCentro('Quando'),
    noCentro('Distância facial'),
    ...(comFotos ? [noCentro('Foto')] : []),
  ]
  return tabela(
    colunas,
    rostos.map(rosto => [
      e(rosto.nome),
      quando(rosto.em),
      rosto.distancia.toFixed(2).replace('.', ','),
      ...(comFotos ? [foto(rosto) || '—'] : []),
    ]),
  )
}

/**
 * Covers three cases: not signed off yet, signed off by the company, and signed off by the client
 * through the link. Unlike most sections it always returns something, so the reader can tell that
 * the sign-off is still pending.
 */
export function baixaNoPapel({ escolta, paraOCliente }: Pick<DadosDoRelatorio, 'escolta' | 'paraOCliente'>): string {
  const { baixa, status, baixaPeloCliente } = escolta
  if (!baixa) {
    const espera = baixaPeloCliente
      ? 'Baixa ainda não dada — aguardando o cliente pelo link (com assinatura e contra-senha).'
      : 'Baixa ainda não dada pela empresa.'
    // A finished mission may still lack its sign-off, so both statuses show who is being waited
    // for; any other status says that delivery comes first.
    const entregue = status === 'entregue' || status === 'encerrada'
    return notaDoPapel(entregue ? espera : 'A baixa só é dada depois da entrega.')
  }
  const { por, nome, documento, em, observacao, relatorioEnviado, assinaturaPng } = baixa
  const doCliente = por === 'cliente'
  // The client's copy stops here for a company sign-off: the name, the document, the observation
  // and the e-mail status stay out of it.
  if (paraOCliente && !doCliente) return notaDoPapel(`Baixa dada pela empresa em ${quando(em)}.`, 'ok')
  const quadro = tabela(
    [coluna('Quem deu a baixa'), coluna('Quando'), coluna('Por qual porta'), coluna('Relatório ao cliente')],
    [
      [
        e(nome) + (documento && `<br/>Documento ${escaparHtml(documento)}`),
        quando(em),
        doCliente ? 'Pelo cliente, no link (assinatura e contra-senha conferida)' : 'Pela própria empresa',
        doCliente ? '—' : relatorioEnviado ? 'enviado por e-mail' : 'não enviado',
      ],
    ],
  )
  // An empty observation yields an empty string and adds nothing to the concatenation below; it
  // has to remain a string for that to hold.
  const nota = observacao && notaDoPapel(`<b>Observação:</b> ${escaparHtml(observacao)}`)
  if (!doCliente) return quadro + nota
  // Drawn for a client sign-off on both copies. When ehPngDesenhado rejects the stored image, the
  // block gets null and the hint text instead of a picture.
  const assinatura = assinaturasDoPapel([
    {
      nome: nome || 'Cliente',
      cargo: 'Deu a baixa do serviço pelo cliente',
      rubricaDataUrl: ehPngDesenhado(assinaturaPng) ? assinaturaPng : null,
      detalhes: [documento && `Documento ${documento}`, em && `Em ${quando(em)}`],
      dicaVazio: 'deu a baixa pelo link (sem assinatura desenhada)',
    },
  ])
  return quadro + nota + assinatura
}

/**
 * The fields that an emergency release and a reduced crew have in common, so that both print
 * through termoNoPapel.
 */
interface TermoNoPapel {
  porNome: string
  em: string
  assinaturaPng: string
  versaoDoTermo: string
  termo: string
  justificativa: string
}

/**
 * Prints the signed text with its justification, then the signature block. An empty versaoDoTermo
 * leaves out the parentheses, and semNome stands in when the signer's name was not stored.
 */
const termoNoPapel = (
  { porNome, em, assinaturaPng, versaoDoTermo, termo, justificativa }: TermoNoPapel,
  cargo: string,
  semNome: string,
): string =>
  notaDoPapel(
    `<b>Termo de responsabilidade${versaoDoTermo && ` (${escaparHtml(versaoDoTermo)})`}:</b> ${escaparHtml(termo)}<br/><b>Justificativa:</b> ${e(justificativa)}`,
    'atencao',
  ) +
  assinaturasDoPapel([
    {
      nome: porNome || semNome,
      cargo,
      rubricaDataUrl: ehPngDesenhado(assinaturaPng) ? assinaturaPng : null,
      detalhes: [`Em ${quando(em)}`],
      dicaVazio: 'assinatura não gravada',
    },
  ])

/**
 * Prints one table and one term per release. The text stored at signing wins, and today's wording
 * is used when none was stored. The termo key must come after the spread, or the stored empty
 * value would overwrite the fallback.
 */
export const liberacoesNoPapel = ({ liberacoes, codigo }: Pick<Escolta, 'liberacoes' | 'codigo'>): string =>
  liberacoes
    .map(
      liberacao =>
        tabela(['Vigilante', 'Documento não lançado', 'Liberado por', 'Quando', 'Lançar na ficha até'].map(coluna), [
          [
            e(liberacao.nome),
            e(documentosPorExtenso(liberacao.chaves)),
            e(liberacao.porNome),
            quando(liberacao.em),
            ehDiaIso(liberacao.lancarAte) ? dataDoPapel(liberacao.lancarAte) : '—',
          ],
        ]) +
        termoNoPapel(
          { ...liberacao, termo: liberacao.termo || termoDeLiberacao(liberacao.nome, liberacao.chaves, codigo) },
          'Assumiu o risco da liberação de emergência',
          'Quem liberou',
        ),
    )
    .join('')

/**
 * Returns nothing when no reduction was authorized. As with releases, the stored term takes
 * precedence over the one built from the mission code and the summary.
 */
export function guarnicaoReduzidaNoPapel({
  guarnicaoReduzida: reduzida,
  codigo,
}: Pick<Escolta, 'guarnicaoReduzida' | 'codigo'>): string {
  if (!reduzida) return ''
  const { resumo, porNome, em } = reduzida
  return (
    tabela(['Guarnição', 'Autorizada por', 'Quando'].map(coluna), [[e(resumo), e(porNome), quando(em)]]) +
    termoNoPapel(
      { ...reduzida, termo: reduzida.termo || termoDaGuarnicaoReduzida(codigo, resumo) },
      'Assumiu o risco da guarnição reduzida',
      'Quem autorizou',
    )
  )
}

/**
 * linhasDaMissao supplies plain text, so every cell is escaped here before it goes into the table.
 */
const missaoNoPapel = ({ escolta }: DadosDoRelatorio): string =>
  tabela(
    [{ cabecalho: 'Missão', largura: '28%' }, coluna('')],
    linhasDaMissao(escolta).map(linha => linha.map(texto => escaparHtml(texto))),
  )

function guarnicaoNoPapel(escolta: Escolta): string {
  // Both custody records are keyed by the person's uid; a person with no entry on that leg gets a
  // dash.
  const cautela = (qual: Escolta['cautelaSaida'], uid: string) =>
    qual[uid] ? `${qual[uid].cargas} carga(s), ${quando(qual[uid].em)}` : '—'
  // Differences between departure and return go in a warning note below the table, and the note is
  // omitted when there are none.
  const diferencas = diferencasNaVolta(escolta).map(({ nome, texto }) => escaparHtml(`${nome} ${texto}.`))
  return (
    tabela(
      ['Quem', 'Arma e colete', 'Saída', 'Volta'].map(coluna),
      escolta.equipe.map(({ uid, nome, papel, armaDesc, coleteDesc }) => [
        `${e(nome)}<br/>${ROTULOS_DO_PAPEL[papel]}`,
        `${e(armaDesc)}<br/>${e(coleteDesc)}`,
        cautela(escolta.cautelaSaida, uid),
        cautela(escolta.cautelaVolta, uid),
      ]),
    ) + (diferencas.length ? notaDoPapel(diferencas.join('<br/>'), 'atencao') : '')
  )
}

/** O que o cliente acompanhou: os passos e os pontos, sem o que houve dentro da equipe. */
const PARA_O_CLIENTE: ReadonlySet<string> = new Set(['iniciada', 'ponto', 'entregue', 'encerrada'])

function eventosNoPapel({ escolta, eventos, paraOCliente }: DadosDoRelatorio): string {
  // The sort works on a copy, because eventos is read-only. An event with an unreadable time
  // counts as zero and so lands ahead of present-day ones instead of upsetting the order.
  const mostrados = eventos
    .filter(({ tipo }) => !paraOCliente || PARA_O_CLIENTE.has(tipo))
    .toSorted((a, b) => (paraMs(a.em) ?? 0) - (paraMs(b.em) ?? 0))
  if (!mostrados.length) return ''
  // For the client, the event's name is blanked before linhaDoEvento writes the sentence. The
  // event's own texto is printed on both copies.
  return tabela(
    [{ cabecalho: 'Quando', largura: '18%' }, coluna('O que houve')],
    mostrados.map(evento => [
      quando(evento.em),
      escaparHtml(linhaDoEvento(paraOCliente ? { ...evento, nome: '' } : evento, escolta)) +
        (evento.texto && `<br/>${escaparHtml(evento.texto)}`),
    ]),
  )
}

/**
 * A type missing from ALERTAS prints under its raw name. An alert that is still open shows a dash
 * as its closing time.
 */
const alertasNoPapel = (alertas: readonly AlertaDeEscolta[]): string =>
  alertas.length
    ? tabela(
        ['Alerta', 'Aberto', 'Assumido por', 'Resposta em', 'Encerrado'].map(coluna),
        alertas.map(alerta => [
          `${e(ALERTAS[alerta.tipo as TipoDeAlerta] ?? alerta.tipo)}<br/>${escaparHtml(alerta.texto)}`,
          quando(alerta.abertoEm),
          e(alerta.assumidoPorNome),
          duracaoEmSegundos(alerta.tempoRespostaS),
          quando(alerta.encerradoEm) + (alerta.motivo && `<br/>${escaparHtml(alerta.motivo)}`),
        ]),
      )
    : ''

/**
 * The section order in the array is the order on paper. The highlights at the top use the actual
 * departure when there is one; otherwise they show the planned time marked as prevista.
 */
export function relatorioDaEscolta(dados: DadosDoRelatorio): Papel {
  const { escolta, alertas, trilha, paraOCliente, marca } = dados
  const { codigo, clienteNome, status, iniciadaEm, entregueEm, pontos, pontosCumpridos } = escolta
  // Without this check, an empty section would still print its heading.
  const secao = (titulo: string, html: string) => (html ? secaoDoPapel(titulo, html) : '')
  // Takes a function rather than ready HTML, so the company's sections are not even built for the
  // client's copy.
  const daEmpresa = (titulo: string, html: () => string) => (paraOCliente ? '' : secao(titulo, html()))
  const corpo = [
    destaquesDoPapel([
      { rotulo: 'Cliente', valor: clienteNome || '—', apoio: ROTULOS_DO_STATUS[status] },
      { rotulo: 'Saída', valor: quando(iniciadaEm || escolta.saidaPrevista), apoio: iniciadaEm ? null : 'prevista' },
      { rotulo: 'Entrega', valor: quando(entregueEm) },
      { rotulo: 'Pontos de controle', valor: `${pontosCumpridos.length} de ${pontos.length}` },
    ]),
    secao('', missaoNoPapel(dados)),
    secao('Rostos na saída', rostosNoPapel(dados)),
    daEmpresa('Guarnição e material', () => guarnicaoNoPapel(escolta)),
    daEmpresa('Por onde passou', () =>
      trilha.length > 1
        ? `<div class="trajeto">${desenhoDoTrajeto(trilha, paradasDoTrajeto(trilha), 1000, 500)}</div>`
        : '',
    ),
    secao('O que houve', eventosNoPapel(dados)),
    daEmpresa('Alertas', () => alertasNoPapel(alertas)),
    secao('Baixa do serviço', baixaNoPapel(dados)),
    daEmpresa('Liberações de emergência', () => liberacoesNoPapel(escolta)),
    daEmpresa('Guarnição reduzida', () => guarnicaoReduzidaNoPapel(escolta)),
  ]
  // Density is estimated from all the events received, including those the client's copy filters
  // out: 10 events count as 30 lines.
  return {
    relatorio: RELATORIO_ESCOLTA,
    marca,
    titulo: 'Relatório da escolta',
    identificacao: [codigo, clienteNome].filter(Boolean).join(' · '),
    corpo: corpo.join(''),
    densidade: densidadePelasLinhas(dados.eventos.length + 20),
    tituloJanela: `Escolta ${codigo}`,
    estiloExtra:
      '.trajeto{border:1px solid #cbd5e1;border-radius:2mm;overflow:hidden;break-inside:avoid}.trajeto svg{display:block;width:100%}',
  }
}
