import { CAMPO_ID, type ConsultaCrua, comparadorDaConsulta, pertence } from '../../comum/consulta'
import type { DadosCrus } from '../../comum/valores'
import { foiCortada, textoOriginal } from './chaves'
import type { Faixa, Plano, Posicao } from './plano'
import type { DocumentoGuardado } from './porta'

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

const TODOS = 1_000_000_000
const LOTE = 5_000

/** Bytes, porque o banco compara bytes. */
const antes = (a: string, b: string) => Buffer.compare(Buffer.from(a), Buffer.from(b)) < 0

function comecoDaFaixa({ de, ate }: Faixa, { inversa, partida }: Plano): Posicao {
  if (inversa) return partida && antes(partida.chave, ate) ? partida : { chave: ate, id: '' }
  return partida && !antes(partida.chave, de) ? partida : { chave: de, id: '' }
}

/** Só se pede tudo de uma vez quando tudo faz parte da resposta: o resto vem aos poucos, e a memória não cresce. */
function primeiroLote({ limite }: ConsultaCrua, emOrdem: boolean, filtra: boolean): number {
  if (!limite) return filtra ? LOTE : TODOS
  if (!emOrdem) return LOTE
  return filtra ? Math.max(2 * limite, 200) : limite
}

/**
 * A consulta respondida pelo plano. Quem tem o banco na mão executa cada trecho pedido e devolve as linhas, de uma vez
 * (SQLite) ou esperando (PostgreSQL): o que decide a resposta é o mesmo nos dois, e é o avaliador de nuvem/comum.
 */
export function* buscar(consulta: ConsultaCrua, plano: Plano): Generator<Trecho, DocumentoGuardado[], Linha[]> {
  const { emOrdem, restantes } = plano
  const { limite = TODOS, depoisDe, ordem } = consulta
  const falta = { ...consulta, filtros: restantes }
  const ordenar = comparadorDaConsulta(consulta)
  const filtra = restantes.length > 0 || depoisDe !== undefined
  const usados = [...restantes.map(f => f[0]), ...(emOrdem && !depoisDe ? [] : ordem.map(o => o[0]))]
  // O texto só é lido como JSON quando um campo ainda decide alguma coisa.
  const leDados = usados.some(campo => campo !== CAMPO_ID)

  let achados: Achado[] = []
  const vistos = new Set<string>()
  const receber = (linha: Linha): void => {
    if (plano.repete && vistos.has(linha.id)) return
    if (plano.repete) vistos.add(linha.id)
    const achado: Achado = {
      id: textoOriginal(linha.id),
      versao: linha.versao,
      texto: linha.texto,
      dados: leDados ? JSON.parse(linha.texto) : {},
    }
    if (!filtra || pertence(falta, achado)) achados.push(achado)
  }
  const osPrimeiros = () => achados.sort(ordenar).slice(0, limite)
  const pronta = () => (emOrdem ? achados : osPrimeiros()).map(({ id, versao, texto }) => ({ id, versao, texto }))

  if (plano.ids) {
    for (const linha of yield { ids: plano.ids }) receber(linha)
    return pronta()
  }
  for (const faixa of plano.faixas) {
    let apos = comecoDaFaixa(faixa, plano)
    let quantos = primeiroLote(consulta, emOrdem, filtra)
    for (;;) {
      const linhas: Linha[] = yield { indice: plano.indice, inversa: plano.inversa, apos, faixa, quantos }
      for (const linha of linhas) {
        // Entre chaves cortadas a ordem do índice não é a da consulta: os mesmos trechos, ordenados aqui.
        if (emOrdem && linha.chave && foiCortada(linha.chave))
          return yield* buscar(consulta, { ...plano, emOrdem: false })
        receber(linha)
        if (emOrdem && achados.length === limite) return pronta()
      }
      const ultima = linhas.at(-1)
      if (!ultima || linhas.length < quantos) break
      apos = { chave: ultima.chave ?? ultima.id, id: ultima.id }
      quantos = Math.min(quantos * 4, Math.max(quantos, LOTE))
      if (!emOrdem && achados.length > 2 * limite + LOTE) achados = osPrimeiros()
    }
  }
  return pronta()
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
