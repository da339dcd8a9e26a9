/*
 * Downloads the pages the map allows, compares each with the marks kept from its last visit, and
 * asks a language model about the new passages; its proposals are stored for checking. A run takes
 * a turn marker kept with the settings, then reads page by page, sharing one token count that is
 * checked before each question. New marks are stored once a page is dealt with, so one stopped by
 * a ceiling or a failed answer comes up again next run.
 */
import { createHash } from 'node:crypto'
import { novoId } from '@nuvem/comum/caminhos'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { tetosDoAgente } from '@/contador/valores/agente'
import { decodificarTexto } from '@/data/arquivos/decodificarTexto'
import { definicoesDasChaves } from '@/data/base/embutida/catalogo'
import { baseComPublicadas, linhasGlobaisDaBase } from '@/data/base/fonte'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { perguntarAoModelo } from '@/data/servidor/conectores/modeloDeLinguagem'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { ExecucaoDoAgente, FonteDaExecucao, LeituraDaFonte } from '../leitura'
import { EXECUCOES, FONTES, LEITURAS, type OrigemDoMapa, VALORES_GLOBAIS } from '../tipos'
import { INSTRUCOES, perguntaAoModelo, propostasDoModelo } from './propostasDoModelo'
import { linhasDaPagina, marcasDasLinhas, trechosNovos } from './textoDaPagina'

export type TetosDoAgente = Record<(typeof tetosDoAgente)[number], number>

/** Em tokens do modelo de linguagem. */
const TETOS_DE_SEMPRE: TetosDoAgente = {
  entradaPorExecucao: 200_000,
  saidaPorExecucao: 20_000,
  entradaPorDia: 400_000,
  saidaPorDia: 40_000,
  entradaPorFonte: 50_000,
}

export const AJUSTES_DO_AGENTE = 'fiscal_agente/ajustes'
const PAGINAS = 'fiscal_agente_paginas'

export interface AjustesDoAgente {
  agendamentoLigado?: boolean
  tetos?: Partial<TetosDoAgente>
  lendoDesde?: string | null
}

const PRAZO_DE_UMA_LEITURA_MS = 30 * 60_000
const MAIOR_PAGINA = 8 * 1_048_576
const DESVIOS = 3
const LETRAS_POR_TOKEN = 3
const MAIOR_RESPOSTA = 4_000

const origemDe = (mapa: readonly OrigemDoMapa[], endereco: string): OrigemDoMapa | undefined => {
  // URL drops the default port 443, so that one passes and any other port matches no origin. When
  // several origins fit, the first in the map wins.
  const { protocol, hostname, port, pathname } = new URL(endereco)
  return protocol === 'https:' && !port
    ? mapa.find(({ host, prefixo }) => host === hostname && pathname.startsWith(prefixo))
    : undefined
}

/** As páginas que a Base cita e o mapa deixa ler, com as chaves que vêm de cada uma; e as que o mapa aponta inteiras. */
async function paginasALer(
  { banco }: Pick<Meios, 'banco'>,
  mapa: readonly OrigemDoMapa[],
): Promise<Map<string, string[]>> {
  const { linhas } = baseComPublicadas(linhasGlobaisDaBase(await banco.buscar(VALORES_GLOBAIS), ''))
  const paginas = new Map<string, string[]>()
  // A prefix of '/' opens the host to cited pages without being a page to read itself. The loop
  // below adds keys to this empty list when a line cites the same address.
  for (const { host, prefixo } of mapa) if (prefixo !== '/') paginas.set(`https://${host}${prefixo}`, [])
  for (const { url, chave } of linhas)
    if (url && URL.canParse(url) && origemDe(mapa, url))
      paginas.set(url, [...new Set([...(paginas.get(url) ?? []), chave])])
  return paginas
}

/** Nenhum desvio leva para fora do mapa. */
async function baixar({ saida }: Pick<Meios, 'saida'>, mapa: readonly OrigemDoMapa[], pagina: string) {
  let url = pagina
  // Makes at most four requests, the first address plus three redirects, and checks each target
  // against the map before requesting it.
  for (let i = 0; i <= DESVIOS; i++) {
    const { status, headers, corpo, desvio } = await saida.chamar(url, { prazoMs: 30_000, maximo: MAIOR_PAGINA })
    if (!desvio) return { status, tipo: headers['content-type'] ?? '', corpo }
    if (!origemDe(mapa, desvio)) return { recusada: `A página manda para fora do mapa: ${new URL(desvio).host}.` }
    url = desvio
  }
  return { recusada: 'A página manda de um endereço para outro sem parar.' }
}

interface Consumo {
  entrada: number
  saida: number
}

const somar = (...partes: Consumo[]): Consumo => ({
  entrada: partes.reduce((soma, { entrada }) => soma + entrada, 0),
  saida: partes.reduce((soma, { saida }) => soma + saida, 0),
})

/**
 * Output is tested with the largest answer allowed, since its real size is unknown before asking.
 * With the usual 20,000 per run, a run that has spent 16,000 can still ask; at 16,001 it cannot.
 */
function cabeNosTetos(tetos: TetosDoAgente, tokens: number, daExecucao: Consumo, doDia: Consumo): boolean {
  return (
    tokens <= tetos.entradaPorFonte &&
    daExecucao.entrada + tokens <= tetos.entradaPorExecucao &&
    doDia.entrada + tokens <= tetos.entradaPorDia &&
    daExecucao.saida + MAIOR_RESPOSTA <= tetos.saidaPorExecucao &&
    doDia.saida + MAIOR_RESPOSTA <= tetos.saidaPorDia
  )
}

interface Andamento {
  meios: Meios
  mapa: readonly OrigemDoMapa[]
  tetos: TetosDoAgente
  /**
   * Changed in place by lerPagina, so each page sees what the earlier ones spent.
   */
  daExecucao: Consumo
  antesHoje: Consumo
}

async function lerPagina(andamento: Andamento, url: string, citadas: readonly string[]): Promise<FonteDaExecucao> {
  const { meios, mapa, tetos, daExecucao, antesHoje } = andamento
  const { banco } = meios
  const fonte = (situacao: FonteDaExecucao['situacao'], detalhe?: string): FonteDaExecucao => ({
    url,
    situacao,
    ...(detalhe && { detalhe }),
  })
  const baixada = await baixar(meios, mapa, url)
  if (baixada.recusada !== undefined) return fonte('recusado', baixada.recusada)
  if (baixada.status !== 200) return fonte('nao_verificado', `O site respondeu ${baixada.status}.`)

  const caminho = `${PAGINAS}/${createHash('sha256').update(url).digest('hex')}`
  const antes = await banco.ler<{ marcas: string }>(caminho)
  const ehPdf = /\bpdf\b/i.test(baixada.tipo)
  // A PDF is reduced to one line, the hash of its bytes: a new version is noticed, but its text is
  // not sent to the model.
  const linhas = ehPdf
    ? [createHash('sha256').update(baixada.corpo).digest('hex')]
    : linhasDaPagina(decodificarTexto(baixada.corpo))
  const guardar = () => banco.gravar(caminho, { url, marcas: marcasDasLinhas(linhas), lidaEm: agoraEmISO() })
  // A first visit has nothing to compare with, so it ends as 'sem_mudanca' and its marks become
  // the starting point.
  const trecho = antes ? trechosNovos(linhas, antes.marcas) : ''
  if (!trecho) {
    await guardar()
    return fonte('sem_mudanca')
  }
  if (ehPdf) {
    await guardar()
    return fonte('pdf')
  }
  // An estimate: 90,000 characters count as 30,000 tokens, within the usual 50,000 per source,
  // while 150,001 characters give 50,001 and stop at the ceiling.
  const tokens = Math.ceil(trecho.length / LETRAS_POR_TOKEN)
  if (!cabeNosTetos(tetos, tokens, daExecucao, somar(antesHoje, daExecucao))) return fonte('teto')

  const todas = Object.entries(definicoesDasChaves)
  // A page listed just for its prefix has no citing keys, so it is asked about the whole
  // catalogue.
  const chaves = citadas.length ? todas.filter(([chave]) => citadas.includes(chave)) : todas
  const resposta = await perguntarAoModelo(meios, {
    instrucoes: INSTRUCOES,
    dados: perguntaAoModelo(trecho, chaves),
    maximo: MAIOR_RESPOSTA,
  })
  // Comes before the failure test, so tokens reported by a failed answer count against the
  // ceilings too.
  Object.assign(daExecucao, somar(daExecucao, resposta.consumo ?? { entrada: 0, saida: 0 }))
  // Sem as marcas novas, a mudança continua por ler na próxima vez.
  if (!resposta.ok) return fonte(resposta.motivo === 'nao-configurado' ? 'sem_ia' : 'nao_verificado', resposta.frase)

  const origem = origemDe(mapa, url)!
  const propostas = propostasDoModelo(resposta.texto, {
    trecho,
    chaves: new Map(chaves),
    nivel: origem.nivel,
    hoje: hoje(),
    outras: await banco.buscar<LeituraDaFonte>(LEITURAS, { filtros: [['situacao', '==', 'a_conferir']] }),
  })
  if (propostas.length)
    await banco.criar(`${LEITURAS}/${novoId()}`, {
      situacao: 'a_conferir',
      lidaEm: agoraEmISO(),
      url,
      origemId: origem.id,
      propostas,
    } satisfies Omit<LeituraDaFonte, 'id'>)
  // Comes after the reading is created: if that write fails, the old marks remain and the change
  // is found again next time.
  await guardar()
  return fonte('extraido')
}

/** Só um lê de cada vez; responde falso a quem chega no meio. */
const tomarAVez = ({ banco }: Meios): Promise<boolean> =>
  banco.transacao(async t => {
    const { lendoDesde } = (await t.ler<AjustesDoAgente>(AJUSTES_DO_AGENTE)) ?? {}
    // A turn taken at 10:00 blocks a call at 10:29; from 10:30 it counts as abandoned and can be
    // taken over.
    if (lendoDesde && Date.now() - Date.parse(lendoDesde) < PRAZO_DE_UMA_LEITURA_MS) return false
    t.mesclar(AJUSTES_DO_AGENTE, { lendoDesde: agoraEmISO() })
    return true
  })

/** Lê cada página do mapa e deixa a conferir o que a lei mudou. Nada do que lê entra sozinho nas contas. */
export async function lerAsFontes(meios: Meios): Promise<boolean> {
  // Must stay outside the try, or the finally would clear the turn held by the run in progress.
  if (!(await tomarAVez(meios))) return false
  const { banco } = meios
  try {
    const { tetos } = (await banco.ler<AjustesDoAgente>(AJUSTES_DO_AGENTE)) ?? {}
    const mapa = await banco.buscar<OrigemDoMapa>(FONTES)
    const deHoje = await banco.buscar<ExecucaoDoAgente>(EXECUCOES, { filtros: [['criadaEm', '>=', hoje()]] })
    const andamento: Andamento = {
      meios,
      mapa,
      tetos: { ...TETOS_DE_SEMPRE, ...tetos },
      daExecucao: { entrada: 0, saida: 0 },
      antesHoje: somar(...deHoje),
    }
    // Pages go one after another because each ceiling check needs the tokens already spent. A page
    // that throws is noted as 'nao_verificado' and the rest go on.
    const fontes: FonteDaExecucao[] = []
    for (const [url, chaves] of await paginasALer(meios, mapa))
      fontes.push(
        await lerPagina(andamento, url, chaves).catch(
          (erro): FonteDaExecucao => ({ url, situacao: 'nao_verificado', detalhe: motivoDoErro(erro) }),
        ),
      )
    // The tokens sit at the top level of the record, where somar finds them when a later run adds
    // up the day.
    await banco.criar(`${EXECUCOES}/${novoId()}`, { criadaEm: agoraEmISO(), fontes, ...andamento.daExecucao })
  } finally {
    await banco.mesclar(AJUSTES_DO_AGENTE, { lendoDesde: null })
  }
  return true
}
