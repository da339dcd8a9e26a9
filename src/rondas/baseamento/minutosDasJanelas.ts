import type { Dia } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { FALHA_DE_POSICAO_MS, MINUTOS_DE_VALIDADE_DA_LEITURA } from '@/data/mapa/lugar'
import type { PeriodoEmMs } from '@/escalas/valendo/servicosNosPostos'
import type { ExecucaoRonda, JanelaBase, PontoDeRonda } from '../tipos'
import { estaLigada, janelasNumeradas, limitesDaJanela, ocorrenciaAberta, recortar } from './janelas'
import { ondeEsteve, porTelefone, TOLERANCIA_PADRAO_MIN } from './pontoBase'

const SAIDA_CURTA_MAX_MIN = 5

const MINUTO = 60_000
const VALIDADE_MS = MINUTOS_DE_VALIDADE_DA_LEITURA * MINUTO
/** Quem está na beirada do ponto quando a janela abre continua onde estava antes dela. */
const MEMORIA_MS = 60 * MINUTO

export interface TrechoDaJanela {
  deMs: number
  ateMs: number
  /** "sem-sinal": havia uma ronda aberta, mas nada prova onde a viatura estava. "descoberto": nem ronda havia. */
  situacao: 'no-ponto' | 'fora' | 'sem-sinal' | 'descoberto'
  pontoNome?: string
  /** Uma saída curta, que conta como no ponto. */
  tolerado?: true
}

export interface ResumoDaJanela {
  janela: JanelaBase
  deMs: number
  /** Até onde se contou: o fim da janela, ou agora. */
  ateMs: number
  /** O que se pedia dela, até ao fim: o que uma pausa lhe tirou não se conta, nem se exige. */
  partes: PeriodoEmMs[]
  emAndamento: boolean
  minutos: number
  minutosJanela: number
  noPonto: number
  fora: number
  semSinal: number
  descoberto: number
  /** No tempo sem sinal, o aparelho mandou posições, e nenhuma dizia onde ele estava. */
  soImprecisas: boolean
  tolerado: number
  /** Da janela inteira. */
  pct: number
  saidas: number
  porPonto: { nome: string; minutos: number }[]
  trechos: TrechoDaJanela[]
}

type Ponto = Pick<PontoDeRonda, 'id' | 'nome' | 'lat' | 'lng' | 'raioM'>
type Execucao = Pick<ExecucaoRonda, 'iniciadaEm' | 'finalizadaEm' | 'trilha' | 'ultimaPosicao'>

/** Inteiros que somam o total, cada um o mais perto possível do seu valor. */
export function repartirMinutos(valores: readonly number[], total: number): number[] {
  const partes = valores.map(Math.floor)
  let sobra = total - somaDe(partes, parte => parte)
  for (; sobra < 0; sobra++) {
    const maior = partes.indexOf(Math.max(...partes))
    if (!partes[maior]) break
    partes[maior]!--
  }
  const ordem = valores
    .map((valor, i) => ({ i, valor, resto: valor - Math.floor(valor) }))
    .sort((a, b) => b.resto - a.resto || b.valor - a.valor || a.i - b.i)
  for (let vez = 0; sobra > 0 && ordem.length; vez++, sobra--) partes[ordem[vez % ordem.length]!.i]!++
  return partes
}

interface Leitura {
  ms: number
  /** Nulo para quem não estava em ponto nenhum. */
  ponto: string | null
  telefone: number
}

/** De quem ficou parado guarda-se uma leitura só: ela vale por todas as que não se guardaram. */
const instantesDe = (de: number, ate: number): number[] =>
  de === ate
    ? [de]
    : [...Array.from({ length: Math.ceil((ate - de) / VALIDADE_MS) }, (_, i) => de + i * VALIDADE_MS), ate]

/** Quem foi rendido e levou o telefone com a ronda aberta não tira do ponto quem lá ficou. */
function outroEstavaNoPonto(leituras: readonly Leitura[], i: number): boolean {
  const { ms, telefone } = leituras[i]!
  const provado = (passo: 1 | -1) => {
    for (let j = i + passo; leituras[j] && Math.abs(leituras[j]!.ms - ms) <= VALIDADE_MS; j += passo)
      if (leituras[j]!.ponto !== null && leituras[j]!.telefone !== telefone) return true
    return false
  }
  return provado(-1) && provado(1)
}

function lerPosicoes(execucoes: readonly Execucao[], pontos: readonly Ponto[], deMs: number, ateMs: number) {
  const periodo = { deMs: deMs - MEMORIA_MS, ateMs }
  const lidas = execucoes
    .flatMap(({ trilha, ultimaPosicao }) => porTelefone([...(trilha ?? []), ultimaPosicao]))
    .flatMap((posicoes, telefone) =>
      ondeEsteve(pontos, posicoes, periodo).flatMap(lida => {
        const { onde, ponto } = lida.julgamento
        return instantesDe(lida.ms, lida.ateMs)
          .filter(ms => ms >= deMs - VALIDADE_MS && ms <= ateMs)
          .map(ms => ({ ms, ponto: ponto?.nome ?? null, telefone, onde }))
      }),
    )
    .sort((a, b) => a.ms - b.ms)
  const provadas: Leitura[] = lidas.filter(({ onde }) => onde !== 'duvida')
  return {
    leituras: provadas.filter(({ ponto }, i) => ponto !== null || !outroEstavaNoPonto(provadas, i)),
    /** Quando o telefone falou sem dizer onde estava. */
    imprecisas: lidas.flatMap(({ onde, ms }) => (onde === 'duvida' ? ms : [])),
  }
}

/** O ponto em que alguém continuou entre uma leitura e a seguinte, que é de outro telefone, noutro ponto. */
function ondeAlguemFicou(leituras: readonly Leitura[], i: number): string | null {
  const vistos = new Set<number>()
  const desde = leituras[i]!.ms - VALIDADE_MS
  for (let j = i; leituras[j] && leituras[j]!.ms >= desde; j--) {
    const { telefone, ponto, ms } = leituras[j]!
    if (vistos.has(telefone)) continue
    vistos.add(telefone)
    let k = i + 1
    while (leituras[k] && leituras[k]!.telefone !== telefone && leituras[k]!.ms - ms <= VALIDADE_MS) k++
    const depois = leituras[k]
    const ficou = depois?.telefone === telefone && depois.ponto === ponto && depois.ms - ms <= FALHA_DE_POSICAO_MS
    if (ponto !== null && ficou) return ponto
  }
  return null
}

type Cobertura = readonly { deMs: number; ateMs: number }[]

function dividirEmTrechos(leituras: readonly Leitura[], cobertura: Cobertura, deMs: number, ateMs: number) {
  const trechos: TrechoDaJanela[] = []
  const juntar = (de: number, ate: number, situacao: TrechoDaJanela['situacao'], pontoNome?: string | null) => {
    const inicio = Math.max(de, deMs)
    const fim = Math.min(ate, ateMs)
    if (fim <= inicio) return
    const ultimo = trechos.at(-1)
    if (ultimo?.situacao === situacao && ultimo.pontoNome === (pontoNome ?? undefined) && ultimo.ateMs === inicio)
      ultimo.ateMs = fim
    else trechos.push({ deMs: inicio, ateMs: fim, situacao, ...(pontoNome && { pontoNome }) })
  }
  const naLeitura = (de: number, ate: number, { ponto }: Leitura) =>
    juntar(de, ate, ponto === null ? 'fora' : 'no-ponto', ponto)
  const semLeitura = (de: number, ate: number) => {
    for (let minuto = Math.max(de, deMs); minuto < Math.min(ate, ateMs); minuto += MINUTO) {
      const coberto = cobertura.some(parte => parte.deMs <= minuto && minuto < parte.ateMs)
      juntar(minuto, Math.min(minuto + MINUTO, ate), coberto ? 'sem-sinal' : 'descoberto')
    }
  }

  semLeitura(deMs, leituras[0]?.ms ?? ateMs)
  leituras.forEach((leitura, i) => {
    const seguinte = leituras[i + 1]
    const { ms } = leitura
    if (!seguinte) {
      naLeitura(ms, ms + VALIDADE_MS, leitura)
      semLeitura(ms + VALIDADE_MS, ateMs)
    } else if (seguinte.ms - ms > FALHA_DE_POSICAO_MS) {
      naLeitura(ms, ms + VALIDADE_MS, leitura)
      semLeitura(ms + VALIDADE_MS, seguinte.ms - VALIDADE_MS)
      naLeitura(seguinte.ms - VALIDADE_MS, seguinte.ms, seguinte)
    } else if (leitura.ponto === seguinte.ponto) naLeitura(ms, seguinte.ms, leitura)
    else {
      const ficou = ondeAlguemFicou(leituras, i)
      juntar(ms, seguinte.ms, ficou === null ? 'fora' : 'no-ponto', ficou)
    }
  })
  return trechos
}

/** Quem sai por pouco tempo e volta continua a contar, até gastar a tolerância. */
function perdoarSaidasCurtas(trechos: readonly TrechoDaJanela[], toleranciaMs: number): TrechoDaJanela[] {
  const contados = trechos.map(trecho => ({ ...trecho }))
  let perdoado = 0
  contados.forEach((trecho, i) => {
    const duracao = trecho.ateMs - trecho.deMs
    const vizinho = [contados[i - 1], contados[i + 1]].find(ao => ao?.situacao === 'no-ponto')
    if (trecho.situacao === 'no-ponto' || !vizinho || duracao >= SAIDA_CURTA_MAX_MIN * MINUTO) return
    if (perdoado + duracao > toleranciaMs) return
    perdoado += duracao
    contados[i] = { ...trecho, situacao: 'no-ponto', pontoNome: vizinho.pontoNome, tolerado: true }
  })
  return contados
}

export interface PedidoDosMinutos {
  janelas: readonly JanelaBase[]
  pontos: readonly Ponto[]
  execucoes: readonly Execucao[]
  dataISO: Dia
  agoraMs: number
  /** Só se conta, e só se exige, o tempo destes: de uma ronda nova, de um turno, ou do que as pausas deixaram. */
  entre?: readonly PeriodoEmMs[]
}

function minutosDaJanela(
  janela: JanelaBase,
  { pontos, execucoes, dataISO, agoraMs, entre }: PedidoDosMinutos,
): ResumoDaJanela {
  const inteira = limitesDaJanela(dataISO, janela)
  const partes = (entre ?? [inteira]).flatMap(periodo => recortar(inteira, periodo)).sort((a, b) => a.deMs - b.deMs)
  const deMs = partes[0]?.deMs ?? inteira.deMs
  const fimDaJanela = partes.at(-1)?.ateMs ?? deMs
  const ateMs = Math.max(deMs, Math.min(fimDaJanela, agoraMs))
  const cobertura = execucoes.flatMap(({ iniciadaEm, finalizadaEm }) => {
    const de = paraMs(iniciadaEm)
    const ate = finalizadaEm ? paraMs(finalizadaEm) : agoraMs
    return de !== null && ate !== null && ate > de ? { deMs: de, ateMs: ate } : []
  })
  const daJanela = pontos.filter(({ id }) => janela.pontoIds.includes(id))
  const { leituras, imprecisas } = lerPosicoes(execucoes, daJanela, deMs, ateMs)
  const trechos =
    ateMs > deMs
      ? perdoarSaidasCurtas(
          dividirEmTrechos(leituras, cobertura, deMs, ateMs).flatMap(trecho =>
            partes.flatMap(parte => recortar(trecho, parte)),
          ),
          (janela.toleranciaMin ?? TOLERANCIA_PADRAO_MIN) * MINUTO,
        )
      : []

  const emMinutos = (quais: readonly PeriodoEmMs[]) => somaDe(quais, trecho => trecho.ateMs - trecho.deMs) / MINUTO
  const de = (situacao: TrechoDaJanela['situacao']) => emMinutos(trechos.filter(trecho => trecho.situacao === situacao))
  const corridas = partes.flatMap(parte => recortar(parte, { deMs, ateMs }))
  const minutos = Math.round(emMinutos(corridas))
  const minutosJanela = Math.round(emMinutos(partes))
  const [noPonto = 0, fora = 0, semSinal = 0, descoberto = 0] = repartirMinutos(
    [de('no-ponto'), de('fora'), de('sem-sinal'), de('descoberto')],
    minutos,
  )
  const nomes = new Set(trechos.flatMap(({ situacao, pontoNome }) => (situacao === 'no-ponto' && pontoNome) || []))
  return {
    janela,
    deMs,
    ateMs,
    partes,
    emAndamento: agoraMs < fimDaJanela,
    minutos,
    minutosJanela,
    noPonto,
    fora,
    semSinal,
    descoberto,
    soImprecisas: trechos.some(
      trecho => trecho.situacao === 'sem-sinal' && imprecisas.some(ms => ms >= trecho.deMs && ms <= trecho.ateMs),
    ),
    trechos,
    tolerado: Math.round(emMinutos(trechos.filter(({ tolerado }) => tolerado))),
    pct: minutosJanela ? Math.min(100, Math.round((noPonto / minutosJanela) * 100)) : 0,
    saidas: trechos.filter(({ situacao }, i) => situacao === 'fora' && trechos[i - 1]?.situacao === 'no-ponto').length,
    porPonto: [...nomes]
      .map(nome => ({
        nome,
        minutos: Math.round(emMinutos(trechos.filter(t => t.situacao === 'no-ponto' && t.pontoNome === nome))),
      }))
      .sort((a, b) => b.minutos - a.minutos),
  }
}

/** Como se passou cada janela ligada de um dia: no ponto, fora, sem sinal e descoberta. */
export const minutosDasJanelas = (pedido: PedidoDosMinutos): ResumoDaJanela[] =>
  pedido.janelas
    .filter(estaLigada)
    .map(janela => minutosDaJanela(janela, pedido))
    .filter(({ minutosJanela }) => !pedido.entre || minutosJanela)

export interface JanelaEmCurso extends ResumoDaJanela {
  indice: number
  total: number
  faltamMin: number
  decorridosMin: number
}

export const janelasEmCurso = ({ agoraMs, ...pedido }: Omit<PedidoDosMinutos, 'dataISO'>): JanelaEmCurso[] =>
  janelasNumeradas(pedido.janelas).flatMap(({ janela, indice, total }) => {
    const ocorrencia = ocorrenciaAberta(janela, agoraMs)
    if (!ocorrencia) return []
    const { dataISO, deMs, ateMs } = ocorrencia
    return {
      ...minutosDaJanela(janela, { ...pedido, dataISO, agoraMs }),
      indice,
      total,
      faltamMin: Math.max(0, Math.round((ateMs - agoraMs) / MINUTO)),
      decorridosMin: Math.max(0, Math.round((agoraMs - deMs) / MINUTO)),
    }
  })
