/*
 * Assembles the printable route report, with headline figures, map and timeline, and writes it
 * into a window. The opening function orders the readings, waits for the street map, builds the
 * page with it or with the plain drawing, and hands the HTML to the window its caller opened. Map
 * marks, notes and timeline rows all derive from the same ordered readings, so a stop keeps one
 * number throughout. Addresses come already looked up and are matched to places by distance.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { distanciaEmMetros, type LeituraDePosicao, type Posicao } from '@/data/mapa/posicao'
import { formatarDistancia, formatarMinutosDoRastro, resumoDoRastro } from '@/data/mapa/rastro'
import { abrirPapel } from '@/data/papel/abrir'
import {
  assinaturasDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { pluralizar } from '@/data/texto/basico'
import { desenhoDoTrajeto } from './desenho'
import { type LinhaDoTrajeto, leiturasEmOrdem, linhaDoTempoDoRastro, paradasDoTrajeto } from './linhaDoTempo'
import { trajetoNasRuas } from './mapaDeRuas'
import { type GrupoDeParadas, lugaresDasParadas } from './paradas'

/**
 * The same key picks the texts, the body and the paper, so all three have to know it.
 */
const RELATORIO_TRAJETO = 'relatorio-trajeto'

const MESMO_ENDERECO_M = 30
/**
 * Width and height serve both the street map and the plain drawing. ESTILO repeats the 1000/666
 * ratio for narrow screens, so change them together.
 */
const LARGURA = 1000
const ALTURA = 666

export type PosicaoComEndereco = Posicao & { endereco: string | null }

export interface PeriodoDoTrajeto {
  dia: Dia
  diaAte: Dia
  /** "HH:MM" */
  horaDe: string
  horaAte: string
}

export interface DadosDoTrajeto extends PeriodoDoTrajeto {
  pontos: readonly LeituraDePosicao[]
  /**
   * Without a route of at least two points, the street map joins the readings themselves.
   */
  rotaNasVias?: readonly Posicao[] | null
  /** Quem, e onde: "Ana Lima · Posto Portaria 2". */
  nome: string
  marca: MarcaDoPapel
  /**
   * Entries may have a null address: the lookup skips them, and the row shows only coordinates.
   */
  enderecos: readonly PosicaoComEndereco[]
}

/** O endereço achado mais perto de um lugar; "" quando nenhum é dali. */
function enderecoProximo(enderecos: readonly PosicaoComEndereco[], lat: number, lng: number): string {
  // Entries without an address leave before the sort, so a null one at 5 m does not hide a real
  // address at 20 m. One at 31 m is already too far.
  const perto = enderecos
    .filter(({ endereco }) => endereco)
    .map(achado => ({ ...achado, distancia: distanciaEmMetros(achado, { lat, lng }) }))
    .filter(({ distancia }) => distancia <= MESMO_ENDERECO_M)
    .toSorted((a, b) => a.distancia - b.distancia)
  return perto[0]?.endereco ?? ''
}

const linkDoMapaExterno = (lat: number, lng: number): string =>
  `https://www.google.com/maps/search/?api=1&query=${lat.toFixed(6)},${lng.toFixed(6)}`

function periodoPorExtenso({ dia, diaAte, horaDe, horaAte }: PeriodoDoTrajeto): string {
  // Hours are left out only when they span the whole day. From 08:00 to 12:00 on a single day, the
  // text is the date followed by "das 08:00 às 12:00".
  const diaInteiro = horaDe === '00:00' && horaAte === '23:59'
  if (diaInteiro) return dia === diaAte ? diaBr(dia) : `${diaBr(dia)} a ${diaBr(diaAte)}`
  if (dia === diaAte) return `${diaBr(dia)}, das ${horaDe} às ${horaAte}`
  return `${diaBr(dia)} às ${horaDe} até ${diaBr(diaAte)} às ${horaAte}`
}

const ESTILO = `
.trajeto{height:118mm;margin-bottom:2mm;overflow:hidden;background:#f8fafc;border:1px solid #cbd5e1;border-radius:2mm;break-inside:avoid}
.trajeto svg{display:block;width:100%;height:100%}
.linha-do-tempo td{vertical-align:top}.linha-do-tempo td:first-child{white-space:nowrap;font-weight:700}
.linha-do-tempo small{display:block;color:#64748b}.linha-do-tempo .endereco{color:#b45309}
.linha-do-tempo a{font-family:monospace;color:inherit}.linha-do-tempo tr.parada td{background:#fffbeb}
.linha-do-tempo .numero{display:inline-block;min-width:1.6em;padding:0 .3em;border-radius:1em;background:#b45309;color:#fff;text-align:center}
@media screen and (max-width:820px){.trajeto{height:auto;aspect-ratio:1000/666}.linha-do-tempo td{white-space:normal!important;overflow-wrap:anywhere}}`

const COLUNAS = [
  { cabecalho: 'Hora', largura: '16%' },
  { cabecalho: 'O que houve' },
  { cabecalho: 'Onde', largura: '34%' },
] as const

function ondeEmHtml(onde: Posicao | undefined, enderecos: readonly PosicaoComEndereco[]): string {
  // Movement rows have no single place, so their cell stays empty.
  if (!onde) return ''
  const { lat, lng } = onde
  const endereco = enderecoProximo(enderecos, lat, lng)
  // The link carries six decimals and the visible text five, which is still about a metre.
  const coordenadas = `<a href="${escaparHtml(linkDoMapaExterno(lat, lng))}">${lat.toFixed(5)}, ${lng.toFixed(5)}</a>`
  return `${endereco ? `<span class="endereco">${escaparHtml(endereco)}</span><br/>` : ''}${coordenadas}`
}

/**
 * tipo becomes the row's class, and ESTILO highlights tr.parada through it. numero is set only on
 * stops and starts at 1, so the truthiness test never drops a valid number.
 */
const linhaEmHtml = (
  { hora, titulo, detalhe, tipo, onde, numero }: LinhaDoTrajeto,
  enderecos: readonly PosicaoComEndereco[],
): string =>
  `<tr class="${tipo}"><td>${hora}</td><td>${numero ? `<span class="numero">${numero}</span> ` : ''}<b>${escaparHtml(titulo)}</b><small>${escaparHtml(detalhe)}</small></td><td>${ondeEmHtml(onde, enderecos)}</td></tr>`

/**
 * Meant for groups with two or more visits; the caller filters out the rest.
 */
const fraseDoGrupo = ({ visitas, numeros, minutos }: GrupoDeParadas): string =>
  `${visitas} paradas neste mesmo local (paradas ${numeros.join(', ')}) — ${formatarMinutosDoRastro(minutos)} no total`

/** Nulo sem posição nenhuma. `mapa` é o trajeto sobre as ruas; sem ele vai o desenho. */
export function montarRelatorioDeTrajeto(dados: DadosDoTrajeto, mapa?: string | null): string | null {
  const { rotaNasVias, nome, marca, enderecos } = dados
  const pontos = leiturasEmOrdem(dados.pontos)
  if (!pontos.length) return null
  const paradas = paradasDoTrajeto(pontos)
  const { distanciaM, duracaoMin } = resumoDoRastro(pontos)
  // Counts only time standing still. The durations in the timeline titles run from arrival in an
  // area to departure, movement inside it included, so they can add up to more than this.
  const minutosParado = paradas.reduce((soma, parada) => soma + parada.minutosParado, 0)
  const linhas = linhaDoTempoDoRastro(pontos)
  // Each place visited more than once gets a note under the map, quoting the stop numbers the
  // timeline shows.
  const repetidos = lugaresDasParadas(paradas).filter(({ visitas }) => visitas > 1)
  const periodo = periodoPorExtenso(dados)
  const vars = { pessoa: nome, periodo, empresa: marca.empresa }
  // Binds the report key and the variables, so each text below is asked for by its own key alone.
  const texto = (chave: string) => textoDoPapel(RELATORIO_TRAJETO, chave, vars)

  const secoes = {
    destaques: destaquesDoPapel([
      { rotulo: 'Quem', valor: nome, apoio: periodo },
      { rotulo: 'Percorreu', valor: formatarDistancia(distanciaM), apoio: `em ${formatarMinutosDoRastro(duracaoMin)}` },
      {
        rotulo: 'Ficou parado',
        valor: formatarMinutosDoRastro(minutosParado),
        apoio: pluralizar(paradas.length, 'parada', 'paradas'),
      },
      { rotulo: 'Posições', valor: String(pontos.length), apoio: 'recebidas do celular' },
    ]),
    mapa: secaoDoPapel(
      texto('secaoMapa'),
      `<div class="trajeto">${mapa ?? desenhoDoTrajeto(pontos, paradas, LARGURA, ALTURA, rotaNasVias)}</div>` +
        repetidos.map(grupo => notaDoPapel(escaparHtml(`${fraseDoGrupo(grupo)}.`))).join(''),
    ),
    linhaDoTempo: secaoDoPapel(
      texto('secaoLinhaDoTempo'),
      `<div class="linha-do-tempo">${tabelaDoPapel(
        COLUNAS,
        linhas.map(linha => linhaEmHtml(linha, enderecos)),
      )}</div>`,
    ),
  }
  // An absent map has already been replaced by the drawing at this point, so the paper is built
  // the same way in both cases.
  return montarPapel({
    relatorio: RELATORIO_TRAJETO,
    marca,
    titulo: texto('titulo'),
    identificacao: `${nome} · ${periodo}`,
    corpo: montarCorpoDoPapel(RELATORIO_TRAJETO, secoes, vars, assinante => assinaturasDoPapel([assinante])),
    densidade: densidadePelasLinhas(linhas.length + 12),
    rodape: textoEscapadoEmHtml(texto('rodape')),
    tituloJanela: `Trajeto — ${nome} ${diaBr(dados.dia)}`,
    estiloExtra: ESTILO,
  })
}

/** Escreve o papel na janela que quem chama abriu no clique, ou a fecha e devolve o que dizer. */
export async function abrirRelatorioDeTrajeto({
  janela,
  ...dados
}: DadosDoTrajeto & { janela?: Window | null }): Promise<string | null> {
  // The builder below orders the readings again from dados.pontos. Both passes apply the same
  // filter and sort, so the map and the tables agree on the stops.
  const pontos = leiturasEmOrdem(dados.pontos)
  // This wait can last until the map's time limit, which is why the window has to be open before
  // the call.
  const mapa = await trajetoNasRuas(
    { pontos, paradas: paradasDoTrajeto(pontos), rota: dados.rotaNasVias },
    LARGURA,
    ALTURA,
  )
  const html = montarRelatorioDeTrajeto(dados, mapa)
  // A string here is a refusal, which imprimirTrajeto throws as an error; null means success.
  if (html) return abrirPapel(html, 'o relatório de trajeto', janela)
  // With no valid reading there is nothing to write, so the window opened in advance is closed
  // instead of being left on its waiting text.
  janela?.close()
  return 'Sem pontos de rastro para gerar o relatório.'
}
