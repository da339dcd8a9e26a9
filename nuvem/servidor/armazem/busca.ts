import { CAMPO_ID, type ConsultaCrua, comparadorDaConsulta, pertence } from '../../comum/consulta'
import type { DadosCrus } from '../../comum/valores'
import { foiCortada, textoOriginal } from './chaves'
import { avisarSeLeuDemais } from './leituraDemais'
import type { Faixa, Plano, Posicao } from './plano'
import type { DocumentoGuardado, Fatia } from './porta'

/** Um pedaço a ler do banco, em ordem de chave e id, a partir de uma posição que fica de fora. */
export type Trecho =
  { ids: string[] } | { indice: number | null; inversa: boolean; apos: Posicao; faixa: Faixa; quantos: number }

/** Uma linha como o banco a devolve, com o id na forma ordenável; só a que vem de um índice tem chave. */
export interface Linha extends DocumentoGuardado {
  chave?: string
}

interface Achado extends DocumentoGuardado {
  dados: DadosCrus
}

const PRIMEIRO_TRECHO = 200
const MENOR_TRECHO = 8
const MAIOR_TRECHO = 2_000

/** Bytes, porque o banco compara bytes. */
const antes = (a: string, b: string) => Buffer.compare(Buffer.from(a), Buffer.from(b)) < 0

function comecoDaFaixa({ de, ate }: Faixa, { inversa, partida }: Plano): Posicao {
  if (inversa) return partida && antes(partida.chave, ate) ? partida : { chave: ate, id: '' }
  return partida && !antes(partida.chave, de) ? partida : { chave: de, id: '' }
}

/**
 * A consulta respondida pelo plano, aos poucos. Quem tem o banco na mão lê cada `trecho` e entrega as linhas, de uma vez
 * (SQLite) ou esperando (PostgreSQL): o que decide a resposta é o mesmo nos dois, e é o avaliador de nuvem/comum.
 */
export class Busca {
  /** O que falta ler em seguida; nulo quando a resposta acabou. */
  trecho: Trecho | null = null
  readonly #passos: Generator<Trecho, void, Linha[]>
  #prontos: DocumentoGuardado[] = []
  #achados = 0
  #lidos = 0
  #bytesDaFatia = 0
  #bytesPorLinha = 0

  /**
   * `fatia`: quantos bytes se leem do banco antes de dar a vez aos outros.
   * `qualquerOrdem`: sem limite, cada documento sai assim que é achado, e nada fica guardado para ordenar no fim.
   */
  constructor(
    private readonly consulta: ConsultaCrua,
    plano: Plano,
    private readonly fatia: number,
    private readonly qualquerOrdem = false,
  ) {
    this.#passos = this.#percorrer(plano)
    this.receber([])
  }

  receber(linhas: Linha[]): void {
    const bytes = linhas.reduce((soma, { texto }) => soma + texto.length + 100, 0)
    this.#lidos += linhas.length
    this.#bytesDaFatia += bytes
    if (linhas.length) this.#bytesPorLinha = bytes / linhas.length
    this.trecho = this.#passos.next(linhas).value ?? null
    if (!this.trecho) avisarSeLeuDemais(this.consulta, this.#lidos, this.#achados)
  }

  /** O trecho seguinte, enquanto ele ainda é desta fatia. */
  get trechoDaFatia(): Trecho | null {
    return this.#bytesDaFatia < this.fatia / 2 ? this.trecho : null
  }

  /** Os documentos achados desde a última vez; começa outra fatia. */
  tirar(): DocumentoGuardado[] {
    const prontos = this.#prontos
    this.#prontos = []
    this.#bytesDaFatia = 0
    return prontos
  }

  #entregar({ id, versao, texto }: DocumentoGuardado): void {
    this.#prontos.push({ id, versao, texto })
    this.#achados++
  }

  #tamanhoDoTrecho(): number {
    if (!this.#bytesPorLinha) return PRIMEIRO_TRECHO
    return Math.min(Math.ceil(this.fatia / this.#bytesPorLinha), MAIOR_TRECHO)
  }

  /** Várias faixas, cada uma já em ordem: tira sempre o primeiro entre os primeiros delas, e para no limite. */
  *#intercalar(plano: Plano, limite: number): Generator<Trecho, void, Linha[]> {
    const { consulta } = this
    const { indice, inversa } = plano
    const falta = { ...consulta, filtros: plano.restantes }
    const comparar = comparadorDaConsulta(consulta)
    const filas = plano.faixas.map(faixa => ({
      faixa,
      quantos: Math.max(MENOR_TRECHO, Math.ceil(limite / plano.faixas.length)),
      apos: comecoDaFaixa(faixa, plano),
      espera: [] as Achado[],
      acabou: false,
    }))
    const saiu = new Set<string>()
    while (this.#achados < limite) {
      for (const fila of filas)
        while (!fila.espera.length && !fila.acabou) {
          const { apos, faixa, quantos } = fila
          const linhas: Linha[] = yield { indice, inversa, apos, faixa, quantos }
          if (linhas.some(({ chave }) => chave && foiCortada(chave)))
            return yield* this.#percorrer({ ...plano, emOrdemPorFaixa: false })
          const ultima = linhas.at(-1)
          if (ultima) fila.apos = { chave: ultima.chave ?? ultima.id, id: ultima.id }
          fila.acabou = linhas.length < quantos
          fila.espera = linhas
            .map(({ id, versao, texto }) => ({ id: textoOriginal(id), versao, texto, dados: JSON.parse(texto) }))
            .filter(achado => pertence(falta, achado))
          // Quando os outros filtros recusam quase tudo, ir aos poucos custaria mais.
          if (fila.espera.length < quantos / 2) fila.quantos = Math.min(4 * quantos, MAIOR_TRECHO)
        }
      const vivas = filas.filter(({ espera }) => espera.length)
      if (!vivas.length) return
      const primeira = vivas.reduce((a, b) => (comparar(b.espera[0]!, a.espera[0]!) < 0 ? b : a))
      const achado = primeira.espera.shift()!
      if (!saiu.has(achado.id)) this.#entregar(achado)
      saiu.add(achado.id)
    }
  }

  *#percorrer(plano: Plano): Generator<Trecho, void, Linha[]> {
    const { consulta } = this
    if (plano.emOrdemPorFaixa && consulta.limite) return yield* this.#intercalar(plano, consulta.limite)
    const { emOrdem, restantes } = plano
    const { limite = Number.POSITIVE_INFINITY, depoisDe, ordem } = consulta
    const semOrdenar = this.qualquerOrdem && !consulta.limite
    const direto = emOrdem || semOrdenar
    const falta = { ...consulta, filtros: restantes }
    const filtra = restantes.length > 0 || depoisDe !== undefined
    const usados = [...restantes.map(f => f[0]), ...(direto && !depoisDe ? [] : ordem.map(o => o[0]))]
    // O texto só é lido como JSON quando um campo ainda decide alguma coisa.
    const leDados = usados.some(campo => campo !== CAMPO_ID)

    let porOrdenar: Achado[] = []
    const osPrimeiros = () => porOrdenar.sort(comparadorDaConsulta(consulta)).slice(0, limite)
    const vistos = new Set<string>()
    const conferir = ({ id, versao, texto }: Linha): void => {
      if (plano.repete && vistos.has(id)) return
      if (plano.repete) vistos.add(id)
      const achado: Achado = { id: textoOriginal(id), versao, texto, dados: leDados ? JSON.parse(texto) : {} }
      if (filtra && !pertence(falta, achado)) return
      if (direto) this.#entregar(achado)
      else porOrdenar.push(achado)
    }

    if (plano.ids) for (const linha of yield { ids: plano.ids }) conferir(linha)
    for (const faixa of plano.faixas) {
      let apos = comecoDaFaixa(faixa, plano)
      for (;;) {
        const quantos = Math.min(this.#tamanhoDoTrecho(), emOrdem && !filtra ? limite - this.#achados : MAIOR_TRECHO)
        const linhas: Linha[] = yield { indice: plano.indice, inversa: plano.inversa, apos, faixa, quantos }
        for (const linha of linhas) {
          // Entre chaves cortadas a ordem do índice não é a da consulta: os mesmos trechos, ordenados aqui.
          if (emOrdem && !semOrdenar && linha.chave && foiCortada(linha.chave))
            return yield* this.#percorrer({ ...plano, emOrdem: false })
          conferir(linha)
          if (this.#achados === limite) return
        }
        const ultima = linhas.at(-1)
        if (!ultima || linhas.length < quantos) break
        apos = { chave: ultima.chave ?? ultima.id, id: ultima.id }
        if (porOrdenar.length > 2 * limite + MAIOR_TRECHO) porOrdenar = osPrimeiros()
      }
    }
    // Os que saíram antes da primeira chave cortada já eram os primeiros.
    for (const achado of osPrimeiros().slice(this.#achados)) this.#entregar(achado)
  }
}

/** Quantos documentos uma leitura em fatias traz, sem os guardar. */
export async function contarFatias(fatias: AsyncIterable<Fatia>): Promise<number> {
  let total = 0
  for await (const { docs } of fatias) total += docs.length
  return total
}

/** O que mudou numa coleção, dividido entre o que pertence à consulta e o que não. */
export function separarMudados(consulta: ConsultaCrua, mudados: Linha[], apagados: { id: string }[]) {
  const { filtros, depoisDe } = consulta
  const decide = filtros.length > 0 || depoisDe !== undefined
  const docs: DocumentoGuardado[] = []
  const sairam = apagados.map(({ id }) => textoOriginal(id))
  for (const { id: guardado, versao, texto } of mudados) {
    const id = textoOriginal(guardado)
    if (!decide || pertence(consulta, { id, dados: JSON.parse(texto) })) docs.push({ id, versao, texto })
    else sairam.push(id)
  }
  return { docs, sairam }
}
