/*
 * Builds the HTML of a printed report on the visits of a period: headline numbers, one table for
 * each route, the findings, a photo grid and a signature. papelDasVisitas hands the same data to
 * the block functions, joins the HTML strings they return and passes the result to montarPapel
 * together with ESTILO. Photos travel as storage paths and only become images at the end, through
 * the `fotos` map. Free text such as names and findings is escaped where it enters the markup.
 */
import type { Periodo } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { assinaturasDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { pluralizar } from '@/data/texto/basico'
import { formatarKm } from '@/frota/regras/valores'
import {
  type ExecucaoVisita,
  foiRelampago,
  fotosDoItem,
  horaDaVisita,
  ROTULO_DA_SITUACAO_DA_VISITA,
  situacaoDaExecucaoVisita,
  tempoEmTexto,
  type VisitaAoPosto,
  visitaCompleta,
} from '../../visitar/visitaEstado'
import { kmDaRota } from '../../visitar/visitaFrota'
import { fotoEhDaVisita } from '../../visitar/visitaPainel'
import { rotuloDaVisitaNoPosto } from '../relatorio/visitaPostoRelatorio'
import { achadosDasVisitas } from './achados'

/**
 * Upper limit of the photo grid. The cut comes before papelDasVisitas drops photos without an
 * address, so fewer may be printed even when more exist.
 */
const FOTOS_NO_PAPEL = 60

export interface DadosDasVisitas {
  periodo: Periodo
  execucoes: readonly ExecucaoVisita[]
  nomeDoPosto: (postoId: string) => string
  /**
   * Photo path to the address an img can open. A null or absent entry means no image is drawn for
   * that path.
   */
  fotos: Readonly<Record<string, string | null>>
  marca: MarcaDoPapel
}

interface FotoDoPapel {
  caminho: string
  legenda: string
}

/** Uma de cada posto: as das ocorrências vão junto delas. */
export function fotosDasVisitas(
  execucoes: readonly ExecucaoVisita[],
  nomeDoPosto: DadosDasVisitas['nomeDoPosto'],
): FotoDoPapel[] {
  // Walks the visits in the order received and gives at most one photo for each; returning an
  // empty array inside flatMap is what skips a visit.
  return execucoes
    .flatMap(({ id, visitas }) =>
      visitas.flatMap(({ postoId, obrigacoes }) => {
        // Stops at the first obligation that has photos and uses only its first one. If that photo
        // does not belong to this execution, the visit contributes nothing, even when a later
        // obligation has another.
        const feita = obrigacoes.find(obrigacao => fotosDoItem(obrigacao).length)
        const [caminho] = feita ? fotosDoItem(feita) : []
        // A non-empty path can only come from `feita`, which is why the assertions on it in the
        // caption hold.
        return caminho && fotoEhDaVisita(caminho, id)
          ? { caminho, legenda: `${nomeDoPosto(postoId)} — ${feita!.nome} (${horaDaVisita(feita!.feitaEm)})` }
          : []
      }),
    )
    .slice(0, FOTOS_NO_PAPEL)
}

const COR_DO_MEIO = '#d97706'

/** Um anel com o percentual no meio, para os números do alto. */
function anel(pct: number, corDoMeio: string): string {
  // Length of the circle of radius 26, about 163.4. It is the full scale of the dash: at 50% the
  // stroke draws about 81.7 and the gap covers the rest.
  const volta = 2 * Math.PI * 26
  // Green from 90, the middle colour from 60 to 89, red below 60.
  const cor = pct >= 90 ? '#059669' : pct >= 60 ? corDoMeio : '#dc2626'
  // The cap at 100 limits only the arc, while the text prints pct as given. The rotation by -90
  // makes the arc start at the top instead of at the right.
  return `<svg width="64" height="64" viewBox="0 0 64 64"><circle cx="32" cy="32" r="26" fill="none" stroke="#e2e8f0" stroke-width="7"/><circle cx="32" cy="32" r="26" fill="none" stroke="${cor}" stroke-width="7" stroke-linecap="round" stroke-dasharray="${(Math.min(100, pct) / 100) * volta} ${volta}" transform="rotate(-90 32 32)"/><text x="32" y="37" text-anchor="middle" font-size="15" font-weight="700" fill="${cor}">${pct}%</text></svg>`
}

const numero = (valor: string, rotulo: string): string =>
  `<div class="vs-num"><b>${escaparHtml(valor)}</b><span>${escaparHtml(rotulo)}</span></div>`

/**
 * A zero total gives 0 instead of NaN, so a period without visits still prints a ring. 2 of 3
 * gives 67.
 */
const porcento = (parte: number, todo: number): number => (todo ? Math.round((parte / todo) * 100) : 0)

function indicadores({ execucoes }: DadosDasVisitas): string {
  // The ring counts visits to posts, not routes: two routes of five posts with eight complete
  // visits give 80%.
  const visitas = execucoes.flatMap(execucao => execucao.visitas)
  const completas = visitas.filter(visitaCompleta).length
  const km = execucoes.reduce((soma, execucao) => soma + kmDaRota(execucao), 0)
  return `<div class="vs-nums"><div class="vs-num vs-anel">${anel(porcento(completas, visitas.length), COR_DO_MEIO)}<span>${completas} de ${pluralizar(visitas.length, 'posto completo', 'postos completos')}</span></div>${numero(String(execucoes.length), execucoes.length === 1 ? 'rota' : 'rotas')}${numero(String(achadosDasVisitas(execucoes).length), 'ocorrências')}${numero(formatarKm(km), 'pelo GPS')}</div>`
}

const COLUNAS = [
  { cabecalho: 'Posto' },
  { cabecalho: 'Chegada', largura: '11%', alinhamento: 'centro' },
  { cabecalho: 'Saída', largura: '11%', alinhamento: 'centro' },
  { cabecalho: 'Tempo', largura: '11%', alinhamento: 'direita' },
  { cabecalho: 'Checklist', largura: '12%', alinhamento: 'direita' },
  { cabecalho: 'Como foi', largura: '24%' },
] as const

function linhaDoPosto(visita: VisitaAoPosto, nome: string, minimo: number): string {
  const { chegadaEm, saidaEm, checklist } = visita
  const relampago = foiRelampago(visita, minimo)
  // A flash visit is shown as 'meio' even when complete. Without an arrival it is 'ruim', and the
  // same condition paints the whole row through vs-falta.
  const cor = visitaCompleta(visita) && !relampago ? 'ok' : chegadaEm ? 'meio' : 'ruim'
  const comoFoi = relampago ? `visita relâmpago (mínimo ${minimo} min)` : rotuloDaVisitaNoPosto(visita)
  // Testing the type of pct, not its truthiness, lets a checklist scored 0 print 0% while one
  // without a score prints a dash.
  return `<tr${chegadaEm ? '' : ' class="vs-falta"'}><td>${escaparHtml(nome)}</td><td class="cen">${horaDaVisita(chegadaEm)}</td><td class="cen">${horaDaVisita(saidaEm)}</td><td class="dir">${tempoEmTexto(visita) || '—'}</td><td class="dir">${typeof checklist?.pct === 'number' ? `${Math.round(checklist.pct)}%` : '—'}</td><td class="vs-${cor}">${comoFoi}</td></tr>`
}

function blocoDaRota(execucao: ExecucaoVisita, { nomeDoPosto }: DadosDasVisitas): string {
  const { rotaNome, supervisorNome, data, iniciadaEm, finalizadaEm, visitas, permanenciaMinMin } = execucao
  const situacao = situacaoDaExecucaoVisita(execucao)
  const detalhes = [
    diaBr(data),
    supervisorNome,
    `${horaDaVisita(iniciadaEm)} – ${horaDaVisita(finalizadaEm)}`,
    formatarKm(kmDaRota(execucao)),
  ]
  // A route without a minimum stay passes 0 to foiRelampago.
  const linhas = visitas.map(visita => linhaDoPosto(visita, nomeDoPosto(visita.postoId), permanenciaMinMin ?? 0))
  return `<section class="secao"><div class="vs-rota"><div><b>${escaparHtml(rotaNome || 'Rota de visitas')}</b><div>${escaparHtml(detalhes.join(' · '))}</div></div><span class="${situacao === 'concluida' ? 'feita' : ''}">${ROTULO_DA_SITUACAO_DA_VISITA[situacao]}</span></div>${tabelaDoPapel(COLUNAS, linhas)}</section>`
}

const imagem = (caminho: string | null, fotos: DadosDasVisitas['fotos']): string => {
  // A null path, or one whose address has not come, yields an empty string, so the finding keeps
  // its text without a broken image.
  const endereco = caminho && fotos[caminho]
  return endereco ? `<img src="${escaparHtml(endereco)}" alt=""/>` : ''
}

/**
 * The break rules matter on paper: a route's heading stays with the table under it, and a finding
 * or figure is not split between pages.
 */
const ESTILO = `
.vs-nums{display:flex;align-items:center;gap:6mm;margin-bottom:var(--vao)}
.vs-num{display:flex;flex:1;flex-direction:column}.vs-num b{font-size:15pt}.vs-num span{color:#475569}
.vs-anel{flex-direction:row;align-items:center;gap:3mm;flex:1.6}
.vs-rota{display:flex;align-items:center;justify-content:space-between;gap:4mm;margin-bottom:1.5mm;break-after:avoid}
.vs-rota>span{padding:.6mm 3mm;border-radius:3mm;background:#fef3c7;color:#92400e;white-space:nowrap}
.vs-rota>span.feita{background:#d1fae5;color:#065f46}
.vs-falta td{background:#fef2f2!important}
.vs-ok{color:#047857}.vs-meio{color:#b45309}.vs-ruim{color:#b91c1c}
.vs-achado{display:flex;gap:3mm;margin-bottom:2.5mm;break-inside:avoid}
.vs-achado img{flex:none;width:30mm;height:24mm;object-fit:cover;border-radius:1mm}
.vs-fotos{display:grid;grid-template-columns:repeat(4,1fr);gap:3mm}
.vs-fotos figure{margin:0;break-inside:avoid;font-size:.8em}.vs-fotos img{width:100%;height:30mm;object-fit:cover;border-radius:1mm}
.vs-assina{display:flex;justify-content:flex-end}
@media screen and (max-width:820px){.vs-nums{flex-wrap:wrap}.vs-num{flex-basis:100%}.vs-assina{display:block}.vs-fotos{grid-template-columns:repeat(2,1fr)}}
`

/** As rotas de um período, posto a posto, com o que os supervisores acharam. */
export function papelDasVisitas(dados: DadosDasVisitas): string {
  const { periodo, execucoes, nomeDoPosto, fotos, marca } = dados
  // The details are joined first and escaped once as a whole, so no part needs escaping by itself.
  const achados = achadosDasVisitas(execucoes).map(
    ({ postoId, data, em, supervisorNome, texto, foto }) =>
      `<div class="vs-achado">${imagem(foto, fotos)}<div><b>${escaparHtml(texto)}</b><div>${escaparHtml([nomeDoPosto(postoId), diaBr(data), horaDaVisita(em), supervisorNome].join(' · '))}</div></div></div>`,
  )
  // Photos without an address go before the figures are built; otherwise a caption would stand
  // alone in the grid.
  const figuras = fotosDasVisitas(execucoes, nomeDoPosto)
    .filter(({ caminho }) => fotos[caminho])
    .map(
      ({ caminho, legenda }) =>
        `<figure>${imagem(caminho, fotos)}<figcaption>${escaparHtml(legenda)}</figcaption></figure>`,
    )
  // Sets the printed order. Findings and photos lose their heading when empty, and a period
  // without routes keeps the indicators, at zero, followed by a note.
  const corpo = [
    indicadores(dados),
    ...execucoes.map(execucao => blocoDaRota(execucao, dados)),
    achados.length ? secaoDoPapel('Achados da supervisão', achados.join('')) : '',
    figuras.length ? secaoDoPapel('Fotos', `<div class="vs-fotos">${figuras.join('')}</div>`) : '',
    execucoes.length ? '' : notaDoPapel('Nenhuma visita neste período.'),
    `<div class="vs-assina">${assinaturasDoPapel([{ nome: marca.empresa, dicaVazio: 'supervisão de operações' }])}</div>`,
  ]
  // A period of a single day is identified by one date instead of a range.
  return montarPapel({
    relatorio: 'relatorio-visitas',
    marca,
    titulo: 'Visitas de supervisão',
    identificacao: periodo.de === periodo.ate ? diaBr(periodo.de) : `${diaBr(periodo.de)} a ${diaBr(periodo.ate)}`,
    corpo: corpo.join(''),
    densidade: 'compacta',
    estiloExtra: ESTILO,
  })
}
