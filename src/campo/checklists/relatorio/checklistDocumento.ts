/*
 * Turns an execution into the HTML of a printable report. partesDoPapelDoChecklist computes score,
 * band and blocks, and papelDoChecklist puts them in order between the highlights and the
 * signature before handing everything to montarPapel. Photos arrive as a map from path to image,
 * so nothing here waits or fetches. Text taken from the record is escaped where this code writes
 * it into its own markup. The emission time is settled once and used for both the state of the
 * corrections and the footer.
 */
import type { Dia } from '@/data/calendario/dias'
import { agoraEmMs, diaNoFuso, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import {
  assinaturasDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import type { DesenhoDoLayout } from '@/data/papel/desenho'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { pluralizar } from '@/data/texto/basico'
import { type AcaoDoChecklist, situacaoDaAcao, textoDaAcao } from '../acoes'
import {
  type ExecucaoLida,
  type FaixaDaNota,
  faixaDaNota,
  type ItemLido,
  type NotaDoChecklist,
  notaDaExecucao,
  type ResultadoDoItem,
  SECAO_PADRAO,
} from '../checklistMotor'
import { duracaoEntre, resumoDaExecucao, textoDaPresenca } from '../resumos'

export interface EntradaDasPartes {
  execucao: ExecucaoLida
  /** O caminho de cada foto → o que um `<img>` abre; nulo, a que ainda não chegou. */
  fotos: Readonly<Record<string, string | null>>
  tratativas?: readonly AcaoDoChecklist[]
  /** O relatório na internet. */
  link?: string | null
  /**
   * Accepts whatever paraMs can read; when it can't be read or is missing, the parts use the
   * current time to decide which day it is.
   */
  emitidoEm?: unknown
}

export interface EntradaDoPapel extends EntradaDasPartes {
  marca: MarcaDoPapel
  /**
   * Undefined and null differ: papelDoChecklist forwards null to montarPapel but leaves the
   * property out when it is undefined.
   */
  layout?: DesenhoDoLayout | null
}

/**
 * Blocks are ready HTML strings. `atencao` and `galeria` are empty when there is nothing to show,
 * so they can be joined without testing.
 */
export interface PartesDoPapel {
  n: NotaDoChecklist
  f: FaixaDaNota
  nota: string
  resumo: string
  atencao: string
  areas: string
  galeria: string
  falhos: ItemLido[]
  todasAsFotos: { caminho: string; item: string }[]
}

/**
 * `classe` pairs with `ck-sit` in the stylesheet below; a class renamed here loses its colour
 * unless the style changes too.
 */
const SITUACOES: Record<ResultadoDoItem, { texto: string; classe: string }> = {
  conforme: { texto: '✓ Em ordem', classe: 'ok' },
  'nao-conforme': { texto: '✗ Atenção', classe: 'ruim' },
  na: { texto: 'Não se aplica', classe: 'na' },
  informado: { texto: 'Registrado', classe: 'info' },
}

/**
 * Class names share the ck- prefix to keep clear of the styles of the surrounding document.
 * Failures, gallery figures and the score block avoid page breaks inside them, so a photo is not
 * separated from its text.
 */
export const ESTILO_DO_PAPEL_DO_CHECKLIST = `
.ck-nota{display:flex;gap:4mm;align-items:center;break-inside:avoid}
.ck-nota svg{flex:none}
.ck-nota b{font-size:1.3em}
.ck-chips{margin-top:1.5mm}
.ck-chips span{display:inline-block;border:1px solid #cbd5e1;border-radius:3mm;padding:.3mm 2mm;margin:0 1mm 1mm 0;font-size:.9em}
.ck-presenca{margin:2mm 0 4mm;color:#92400e}
.ck-presenca.ok{color:#047857}
.ck-falha{display:flex;gap:3mm;border-left:1mm solid #dc2626;padding:1mm 0 1mm 3mm;margin-bottom:3mm;break-inside:avoid}
.ck-falha>div:first-child{flex:none;display:flex;gap:1.5mm}
.ck-falha>div:last-child{min-width:0;flex:1}
.ck-falha p{margin:.6mm 0}
.ck-critico{background:#b91c1c;color:#fff;border-radius:1mm;padding:.2mm 1.5mm;font-size:.8em;font-weight:700}
.ck-foto{width:34mm;height:34mm;object-fit:cover;border-radius:1mm;background:#f1f5f9}
.ck-espera{display:grid;place-items:center;padding:2mm;text-align:center;font-size:.85em;color:#475569}
.ck-acao{margin-top:1.5mm;padding:1.5mm 2mm;border-radius:1mm;background:#fffbeb;color:#78350f}
.ck-acao.ok{background:#ecfdf5;color:#065f46}
.ck-acao img{display:block;margin-top:1.5mm}
.ck-ruim td{background:#fef2f2!important}
.ck-sit.ok{color:#047857}.ck-sit.ruim{color:#b91c1c;font-weight:700}.ck-sit.na{color:#475569}.ck-sit.info{color:#4338ca}
.ck-obs{display:block;font-size:.85em;color:#475569}
.ck-galeria{display:grid;grid-template-columns:repeat(3,1fr);gap:3mm}
.ck-galeria figure{margin:0;break-inside:avoid}
.ck-galeria .ck-foto{width:100%;height:44mm}
.ck-galeria figcaption{font-size:.85em;color:#475569;margin-top:.8mm}
@media screen and (max-width:820px){.ck-galeria{grid-template-columns:repeat(2,1fr)}}
`

/** O anel da nota, em SVG para o papel. */
export function anelDoPapel(pct: number | null, cor: string, tamanho = 76): string {
  // With the default size of 76, the centre is 38, the stroke 7.6, the radius 33.2 and the
  // circumference about 208.6.
  const meio = tamanho / 2
  // The floor of 6 takes over below a size of 60, where a tenth would make the ring too thin.
  const traco = Math.max(6, tamanho * 0.1)
  // A stroke is drawn half on each side of the radius, so half of it is taken off, plus one unit
  // of margin: 33.2 + 3.8 = 37, inside the half-width of 38.
  const raio = meio - traco / 2 - 1
  const volta = 2 * Math.PI * raio
  const circulo = `cx="${meio}" cy="${meio}" r="${raio}" fill="none" stroke-width="${traco}"`
  // A null score draws no arc, which keeps "no score" apart from zero. At 50% the dash is about
  // 104.3 long, followed by a gap of a full turn so that the pattern doesn't start again. The
  // rotation moves the start from the right-hand side to the top.
  const arco =
    pct === null
      ? ''
      : `<circle ${circulo} stroke="${cor}" stroke-linecap="round" stroke-dasharray="${(pct / 100) * volta} ${volta}" transform="rotate(-90 ${meio} ${meio})"/>`
  // SVG text is placed by its baseline, so it is lowered by 9% of the size to look centred in the
  // ring.
  return `<svg width="${tamanho}" height="${tamanho}" viewBox="0 0 ${tamanho} ${tamanho}"><circle ${circulo} stroke="#e2e8f0"/>${arco}<text x="${meio}" y="${meio + tamanho * 0.09}" text-anchor="middle" fill="${cor}" font-size="${tamanho * 0.26}" font-weight="600">${pct === null ? '—' : `${pct}%`}</text></svg>`
}

type Fotos = EntradaDasPartes['fotos']

/**
 * An entry in the map wins even when it is null, which means the photo is still on its way. The
 * path itself serves as the address just when the map has no entry and it is already an https
 * address. Object.hasOwn ignores inherited property names.
 */
export function imagemDe(caminho: string, fotos: Fotos): string | null {
  if (Object.hasOwn(fotos, caminho)) return fotos[caminho] ?? null
  return caminho.startsWith('https://') ? caminho : null
}

/**
 * The placeholder shares the ck-foto class, so it takes the same space as the image and the layout
 * doesn't shift.
 */
export function htmlDaFoto(caminho: string, fotos: Fotos): string {
  const imagem = imagemDe(caminho, fotos)
  return imagem
    ? `<img class="ck-foto" src="${escaparHtml(imagem)}" alt=""/>`
    : '<div class="ck-foto ck-espera">a foto ainda está chegando do aparelho</div>'
}

/**
 * The counts of items in order and with attention are printed even at zero; the others appear when
 * above zero. The target is compared with null, so a target of 0 is still printed.
 */
function blocoDaNota({ meta, presenca }: ExecucaoLida, n: NotaDoChecklist, f: FaixaDaNota): string {
  const contas = [
    `${n.conformes} em ordem`,
    `${n.naoConformes} com atenção`,
    n.na > 0 && `${n.na} não se aplica`,
    n.informados > 0 && pluralizar(n.informados, 'registro', 'registros'),
    meta !== null && `meta ${meta}%`,
  ].filter(Boolean)
  // Areas without a score are dropped first, and the chips need at least two that remain: a single
  // one would tend to repeat the main score.
  const comNota = n.porSecao.filter(({ pct }) => pct !== null)
  const areas = comNota.map(({ secao, pct }) => `<span>${escaparHtml(secao)}: ${pct}%</span>`).join('')
  const prova = presenca
    ? `<div class="ck-presenca${presenca.situacao === 'conferido' ? ' ok' : ''}">${escaparHtml(textoDaPresenca(presenca))}</div>`
    : ''
  return `<div class="ck-nota">${anelDoPapel(n.pct, f.cor)}<div><b style="color:${f.cor}">${escaparHtml(f.nome)}</b><div>${contas.join(' · ')}</div>${comNota.length > 1 ? `<div class="ck-chips">${areas}</div>` : ''}</div></div>${prova}`
}

function blocoDaAcao(acao: AcaoDoChecklist | undefined, hoje: Dia, fotos: Fotos): string {
  if (!acao || acao.status === 'cancelada') return ''
  const resolvida = situacaoDaAcao(acao, hoje) === 'resolvida'
  const texto = escaparHtml(textoDaAcao(acao, hoje))
  // Takes the first photo of the correction and ignores the rest, to keep the box small.
  const [depois] = acao.resolucao?.fotos ?? []
  // Unlike the photos of the item, a correction photo that hasn't arrived leaves no placeholder,
  // just the text.
  const imagem = resolvida && depois && imagemDe(depois, fotos)
  const foto = imagem ? `<img class="ck-foto" src="${escaparHtml(imagem)}" alt="Depois da correção"/>` : ''
  return `<div class="ck-acao${resolvida ? ' ok' : ''}">${resolvida ? '✓' : '◷'} ${texto}${foto}</div>`
}

/**
 * The day comes from the caller, so the corrections in one document are judged against the same
 * date.
 */
function blocoDaFalha(item: ItemLido, { tratativas = [], fotos, link }: EntradaDasPartes, hoje: Dia): string {
  const paragrafo = (html: string) => html && `<p>${html}</p>`
  // Paper can't play a video, so the address is written out in full as well as linked; without
  // one, a general hint takes its place.
  const onde = link ? `<a href="${escaparHtml(link)}">assista em ${escaparHtml(link)}</a>` : 'veja no relatório on-line'
  // Two photos at most sit beside the text; the gallery holds the complete set.
  const imagens = item.fotos.slice(0, 2).map(caminho => htmlDaFoto(caminho, fotos))
  // Entries that don't apply become an empty string and produce no paragraph. The remarks go
  // through textoEscapadoEmHtml, which already returns escaped HTML, so they must not be escaped
  // again. The area is mentioned when it isn't the default section.
  const linhas = [
    `${item.critico ? '<span class="ck-critico">CRÍTICO</span> ' : ''}<b>${escaparHtml(item.nome)}</b>`,
    item.valor && `Registrado: ${escaparHtml(item.valor)}`,
    textoEscapadoEmHtml(item.obs),
    item.secao !== SECAO_PADRAO && `Área: ${escaparHtml(item.secao)}`,
    item.videos.length > 0 && `${pluralizar(item.videos.length, 'vídeo', 'vídeos')} — ${onde}`,
  ].map(linha => paragrafo(linha || ''))
  const acao = tratativas.find(({ itemId }) => itemId === item.itemId)
  return `<div class="ck-falha">${imagens.length ? `<div>${imagens.join('')}</div>` : ''}<div>${linhas.join('')}${blocoDaAcao(acao, hoje, fotos)}</div></div>`
}

function linhaDoItem({ nome, resultado, obs, valor, fotos }: ItemLido): string {
  const { texto, classe } = SITUACOES[resultado]
  const falhou = resultado === 'nao-conforme'
  // Remarks of a failed item are already printed among the points of attention, so the table
  // leaves them out.
  const nota = obs && !falhou ? `<span class="ck-obs">${textoEscapadoEmHtml(obs)}</span>` : ''
  // The photo count stands in for a missing answer: an empty value with two photos gives "2
  // fotos", while a filled value hides the count.
  const resposta = valor || (fotos.length ? pluralizar(fotos.length, 'foto', 'fotos') : '')
  return `<tr${falhou ? ' class="ck-ruim"' : ''}><td>${escaparHtml(nome)}${nota}</td><td>${escaparHtml(resposta)}</td><td class="cen"><span class="ck-sit ${classe}">${texto}</span></td></tr>`
}

/**
 * The order and number of columns must match the three cells written by linhaDoItem.
 */
const COLUNAS = [
  { cabecalho: 'Item' },
  { cabecalho: 'Resposta', largura: '24%' },
  { cabecalho: 'Situação', largura: '16%', alinhamento: 'centro' as const },
]

/**
 * A lone area gets the generic heading instead of its name, as on the screen version.
 */
function blocoDasAreas(itens: readonly ItemLido[]): string {
  const areas = [...agruparPor(itens, ({ secao }) => secao)]
  return areas
    .map(([secao, doGrupo]) =>
      secaoDoPapel(areas.length > 1 ? secao : 'Itens conferidos', tabelaDoPapel(COLUNAS, doGrupo.map(linhaDoItem))),
    )
    .join('')
}

/** Os blocos do papel; o relatório da visita a um posto também os usa. */
export function partesDoPapelDoChecklist(entrada: EntradaDasPartes): PartesDoPapel {
  const { execucao, fotos, emitidoEm } = entrada
  const n = notaDaExecucao(execucao)
  const f = faixaDaNota(n, execucao.meta)
  // Late or not late is decided by the day of emission, not the day of viewing. A report issued on
  // 14 September with a deadline of the 13th says the deadline has passed, and issuing it again
  // with the same time gives the same text.
  const hoje = diaNoFuso(paraMs(emitidoEm) ?? agoraEmMs())
  const falhos = execucao.itens.filter(({ resultado }) => resultado === 'nao-conforme')
  // One entry per use, in item order: a path attached to two items appears twice, each time under
  // the name of its item.
  const todasAsFotos = execucao.itens.flatMap(({ nome, fotos: suas }) => suas.map(caminho => ({ caminho, item: nome })))
  const galeria = todasAsFotos.map(
    ({ caminho, item }) =>
      `<figure>${htmlDaFoto(caminho, fotos)}<figcaption>${escaparHtml(item)}</figcaption></figure>`,
  )
  const frases = resumoDaExecucao(execucao, n).map(frase => `<p>${escaparHtml(frase)}</p>`)
  return {
    n,
    f,
    falhos,
    todasAsFotos,
    nota: blocoDaNota(execucao, n, f),
    resumo: secaoDoPapel('Resumo', frases.join('')),
    atencao: falhos.length
      ? secaoDoPapel(
          `Pontos de atenção (${falhos.length})`,
          falhos.map(item => blocoDaFalha(item, entrada, hoje)).join(''),
        )
      : '',
    areas: blocoDasAreas(execucao.itens),
    galeria: galeria.length
      ? secaoDoPapel(`Fotos do registro (${galeria.length})`, `<div class="ck-galeria">${galeria.join('')}</div>`)
      : '',
  }
}

/**
 * The location and photo phrases are added when the record has them. With photos and no location,
 * the result is "Registro feito no local e fotos carimbadas com data e hora", followed by the day
 * and hour of emission.
 */
function rodapeDo({ geo }: ExecucaoLida, temFotos: boolean, emitidoEm: unknown): string {
  const localizado = geo ? ', com a localização do aparelho' : ''
  const carimbadas = temFotos ? ' e fotos carimbadas com data e hora' : ''
  return `<b>Registro feito no local</b>${localizado}${carimbadas}. Emitido em ${diaBr(paraMs(emitidoEm))} às ${horaDoInstante(emitidoEm)}.`
}

export function papelDoChecklist({ marca, layout, ...entrada }: EntradaDoPapel): string {
  const { execucao } = entrada
  const { em, inicioEm, funcionarioNome, checklistNome, observacoes, assinatura, itens } = execucao
  // Fixed here so the corrections, the document and the footer use the same instant; reading the
  // clock separately could split them across midnight.
  const emitidoEm = entrada.emitidoEm ?? agoraEmMs()
  const { nota, resumo, atencao, areas, galeria, falhos, todasAsFotos, f } = partesDoPapelDoChecklist({
    ...entrada,
    emitidoEm,
  })
  const local = execucao.postoNome || execucao.clienteNome
  const dia = diaBr(em)
  const hora = horaDoInstante(em)
  const duracao = duracaoEntre(inicioEm, em)
  // Blocks are joined with no separator, and empty ones vanish. The signature block is included
  // even without a drawing: it then says the record was made in the app. If a signature has no
  // readable time, the hour of completion is used.
  const corpo = [
    destaquesDoPapel([
      { rotulo: 'Local', valor: local || '—' },
      { rotulo: 'Data', valor: dia || '—', apoio: hora && `concluído às ${hora}` },
      { rotulo: 'Feito por', valor: funcionarioNome || '—', apoio: duracao && `em ${duracao}` },
    ]),
    nota,
    resumo,
    atencao,
    areas,
    galeria,
    observacoes && secaoDoPapel('Observações de quem fez', notaDoPapel(textoEscapadoEmHtml(observacoes))),
    assinaturasDoPapel([
      {
        nome: funcionarioNome || 'Responsável pelo registro',
        rubricaDataUrl: assinatura?.dataUrl,
        detalhes: [
          assinatura
            ? `assinou no aparelho às ${horaDoInstante(assinatura.em) || hora}`
            : 'registro feito no aplicativo',
        ],
        dicaVazio: 'assinatura',
      },
    ]),
  ]
  // The density estimate counts a line per item, three more per failure and four per gallery row
  // of three photos: 10 items, 2 failures and 7 photos give 10 + 6 + 12 = 28. A change to the
  // gallery columns calls for a change to that divisor.
  return montarPapel({
    relatorio: 'relatorio-checklist',
    ...(layout !== undefined && { layout }),
    emitidoEm,
    marca,
    titulo: checklistNome,
    selo: { texto: f.nome, cor: f.cor },
    identificacao: [local, dia].filter(Boolean).join(' · '),
    corpo: corpo.join(''),
    densidade: densidadePelasLinhas(itens.length + 3 * falhos.length + 4 * Math.ceil(todasAsFotos.length / 3)),
    estiloExtra: ESTILO_DO_PAPEL_DO_CHECKLIST,
    tituloJanela: [checklistNome, local].filter(Boolean).join(' — '),
    rodape: rodapeDo(execucao, todasAsFotos.length > 0, emitidoEm),
  })
}
