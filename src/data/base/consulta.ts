import { ehMapa } from '@nuvem/comum/valores'
import { type Dia, ehDiaIso, ehMes, ultimoDiaDoMes } from '../calendario/dias'
import { hoje } from '../calendario/fuso'
import { diaBr } from '../calendario/textos'
import { type DatasDoDocumento, dataDoFato, ROTULOS_DAS_DATAS } from './dataDoFato'
import { fonteDaBase } from './fonte'
import {
  type BaseParaCalculo,
  type CoberturaDaVigencia,
  coberturaDaVigencia,
  type DimensoesDaLinha,
  type EscopoDaLinha,
  ehDaEmpresaEmJogo,
  type LinhaDeCalculo,
  linhaConfirmada,
  mesmasDimensoes,
  NOMES_DAS_DIMENSOES,
  type QuemResolve,
  ROTULOS_DAS_DIMENSOES,
} from './linhas'
import { validarValorDaBase, valorDaBaseEmTexto } from './valores'

export type PassoDaMemoria = { texto: string; chave?: string; dataUsada?: Dia }

/** `degrau` é o escopo da linha que respondeu: "global", "cnpj", "contrato"... */
export type ValorDaConsulta<T = unknown> = {
  tipo: 'valor'
  valor: T
  degrau: string
  linhaId: string
  memoria: PassoDaMemoria[]
}
export type PendenciaDaBase = {
  tipo: 'pendente'
  motivo: string
  quemResolve: QuemResolve
  /** A conta tem de parar: seguir sem o valor daria um número errado. */
  bloqueante: boolean
  memoria: PassoDaMemoria[]
}
/** A lei responde que não se aplica; não falta nada a ninguém. */
export type NegativaDaBase = { tipo: 'nao'; porque: string; memoria: PassoDaMemoria[] }
export type ResultadoDaBase<T = unknown> = ValorDaConsulta<T> | PendenciaDaBase | NegativaDaBase

export const respostaValor = <T>(
  valor: T,
  degrau: string,
  linhaId: string,
  memoria: PassoDaMemoria[],
): ValorDaConsulta<T> => ({ tipo: 'valor', valor, degrau, linhaId, memoria })

export const respostaNao = (porque: string, memoria: PassoDaMemoria[] = []): NegativaDaBase => ({
  tipo: 'nao',
  porque,
  memoria,
})

export const falhaDaBase = (
  motivo: string,
  quemResolve: QuemResolve,
  bloqueante: boolean,
  memoria: PassoDaMemoria[] = [],
): PendenciaDaBase => ({ tipo: 'pendente', motivo, quemResolve, bloqueante, memoria })

export const resultadoUtilizavel = <T>(resultado: ResultadoDaBase<T>): resultado is ValorDaConsulta<T> =>
  resultado.tipo === 'valor'

export type OpcoesDaConsulta = DimensoesDaLinha & {
  /** O que está em jogo na pergunta, como a empresa: vale o que o contador publicou para ela. */
  escopos?: EscopoDaLinha[]
  /** A chave é uma regra: ter valor quer dizer que a regra se aplica naquele dia. */
  comoRegra?: boolean
}

const definicaoDaChave = (chave: string, base: BaseParaCalculo) =>
  Object.hasOwn(base.definicoes, chave) ? base.definicoes[chave] : undefined

const rotuloDaChave = (chave: string, base: BaseParaCalculo) => definicaoDaChave(chave, base)?.rotulo ?? chave

const dimensoesEmTexto = (dimensoes: DimensoesDaLinha): string =>
  NOMES_DAS_DIMENSOES.filter(nome => dimensoes[nome])
    .map(nome => `, ${ROTULOS_DAS_DIMENSOES[nome]} ${dimensoes[nome]}`)
    .join('')

// O valor publicado para o contrato passa por cima do do serviço, este do da empresa, e o da empresa do da lei.
const PESO_DO_ESCOPO: Record<string, number> = { global: 0, ambiente: 1, cnpj: 2, servico: 3, contrato: 4, posto: 5 }
const pesoDoEscopo = (linha: LinhaDeCalculo) => PESO_DO_ESCOPO[linha.escopo?.tipo ?? 'global'] ?? 1

function escopoServe(linha: LinhaDeCalculo, escopos: EscopoDaLinha[]): boolean {
  const { escopo } = linha
  if (!escopo || escopo.tipo === 'global') return true
  return ehDaEmpresaEmJogo(linha, escopos) && escopos.some(({ tipo, id }) => tipo === escopo.tipo && id === escopo.id)
}

type Candidata = CoberturaDaVigencia & { linha: LinhaDeCalculo }

// No empate fica a que veio depois: quem acrescenta linhas à base as põe no fim.
const linhaQueVale = (candidatas: Candidata[]): LinhaDeCalculo | undefined =>
  candidatas
    .filter(({ linha, cobre }) => cobre && linhaConfirmada(linha))
    .sort(
      (a, b) =>
        pesoDoEscopo(a.linha) - pesoDoEscopo(b.linha) ||
        (a.linha.seq ?? 0) - (b.linha.seq ?? 0) ||
        Number(String(a.inicioEfetivo) > String(b.inicioEfetivo)) -
          Number(String(a.inicioEfetivo) < String(b.inicioEfetivo)),
    )
    .at(-1)?.linha

function porQueFalta(candidatas: Candidata[]): string {
  const lida = candidatas.find(({ antesDaLeitura }) => antesDaLeitura)
  if (lida) return ` (o sistema só conferiu esta norma a partir de ${diaBr(lida.inicioEfetivo)})`
  return candidatas.some(({ cobre }) => cobre) ? ' (falta a norma ser publicada ou conferida)' : ''
}

export type PerguntaABase = OpcoesDaConsulta & { chave: string; data: string }

/**
 * O valor da chave que a lei manda usar no dia, com a memória de onde ele veio. Um mês no lugar do dia vale pelo
 * último dia dele.
 */
export function consultarBase(
  { chave, data, escopos = [], comoRegra = false, ...dimensoes }: PerguntaABase,
  base: BaseParaCalculo = fonteDaBase(),
): ResultadoDaBase {
  const rotulo = rotuloDaChave(chave, base)
  const dia = ehMes(data) ? ultimoDiaDoMes(data) : data
  if (!ehDiaIso(dia)) return falhaDaBase(`${rotulo}: a data da consulta não existe ("${data}")`, 'quem_digitou', true)

  const candidatas = base.linhas
    .filter(l => l.chave === chave && escopoServe(l, escopos) && mesmasDimensoes(l.dimensoes, dimensoes))
    .map(linha => ({ linha, ...coberturaDaVigencia(linha, dia) }))
  const linha = linhaQueVale(candidatas)
  if (!linha) {
    const quem = definicaoDaChave(chave, base)?.quemResolve ?? 'plataforma'
    const motivo = `${rotulo}${dimensoesEmTexto(dimensoes)}: o valor de ${diaBr(dia)} ainda não está na Base`
    return falhaDaBase(motivo + porQueFalta(candidatas), quem, quem === 'plataforma')
  }
  const defeito = validarValorDaBase(linha.valor, linha.unidade, linha.faixa)
  if (defeito) return falhaDaBase(`${rotulo}: o valor que está na Base ${defeito}`, 'plataforma', true)

  const fonte = linha.fonte ? ` (${linha.fonte})` : ''
  const memoria = [{ texto: `${rotulo}: ${valorDaBaseEmTexto(linha.valor, linha.unidade)}${fonte}`, chave }]
  if (comoRegra && linha.valor === false) return respostaNao(`${rotulo}: não se aplica em ${diaBr(dia)}`, memoria)
  return respostaValor(linha.valor, linha.escopo?.tipo ?? 'global', linha.linhaId, memoria)
}

export const consultarBaseNaData = (
  chave: string,
  dia: string,
  base: BaseParaCalculo = fonteDaBase(),
  opcoes: OpcoesDaConsulta = {},
): ResultadoDaBase => consultarBase({ ...opcoes, chave, data: dia }, base)

const SEM_REGRA_DE_DATA = 'o catálogo do sistema'

/** Consulta no dia que a própria informação manda olhar: a emissão, o pagamento, o fim da competência... */
export function consultarPelaDataDoFato(
  chave: string,
  documento: DatasDoDocumento,
  base: BaseParaCalculo = fonteDaBase(),
  opcoes: OpcoesDaConsulta = {},
): { r: ResultadoDaBase; dia: Dia; previsao: boolean } {
  const rotulo = rotuloDaChave(chave, base)
  const regra = definicaoDaChave(chave, base)?.dataDoFato
  const fato = regra
    ? dataDoFato(regra, documento)
    : { ok: false as const, motivo: `${SEM_REGRA_DE_DATA} não diz qual data decide ${rotulo}` }
  if (!fato.ok) {
    const quem = fato.motivo.startsWith(SEM_REGRA_DE_DATA) ? 'plataforma' : 'quem_digitou'
    return { r: falhaDaBase(fato.motivo, quem, true), dia: '', previsao: false }
  }
  const { dia, usada, previsao } = fato
  const resultado = consultarBaseNaData(chave, dia, base, opcoes)
  const previsto = previsao ? ' (previsão; a baixa recalcula pela data do pagamento)' : ''
  const passo = { texto: `${rotulo}: data usada — ${ROTULOS_DAS_DATAS[usada]}${previsto}`, chave, dataUsada: dia }
  return { r: { ...resultado, memoria: [passo, ...resultado.memoria] }, dia, previsao }
}

/**
 * O valor de quem não pergunta por um dia: o de hoje, para que o publicado com antecedência só mude as contas no seu dia.
 * Sem nenhum hoje, a linha ainda aberta ou, se todas têm fim, a última; de duas, a que começou depois.
 */
export function valorVigenteDaChave(
  chave: string,
  base: BaseParaCalculo = fonteDaBase(),
): { valor: unknown; complemento: Record<string, unknown> | null; linhaId: string } | null {
  const linhas = base.linhas.filter(linha => linha.chave === chave && linhaConfirmada(linha) && escopoServe(linha, []))
  const dia = hoje()
  const deHoje = linhas.filter(linha => coberturaDaVigencia(linha, dia).cobre)
  const abertas = linhas.filter(linha => !linha.vigencia.fim)
  const inicio = (linha: LinhaDeCalculo) => linha.vigencia.inicio ?? ''
  const escolhida = ([deHoje, abertas].find(achadas => achadas.length) ?? linhas)
    .toSorted((a, b) => inicio(a).localeCompare(inicio(b)))
    .at(-1)
  return escolhida
    ? { valor: escolhida.valor, complemento: escolhida.complemento ?? null, linhaId: escolhida.linhaId }
    : null
}

/** A tabela que vale hoje para a chave; vazia quando não há. */
export function valorDaBase(chave: string, base: BaseParaCalculo = fonteDaBase()): Record<string, unknown> {
  const valor = valorVigenteDaChave(chave, base)?.valor
  return ehMapa(valor) ? valor : {}
}
