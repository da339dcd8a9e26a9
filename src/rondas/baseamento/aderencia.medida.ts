/*
 * Measures how the cost of the adherence calculation grows with the number of rounds, and how much
 * memory it takes compared with the tracks it reads. A server is started and seeded with one
 * organisation of 300 rounds and another of 30, and the same function runs over both. A separate
 * run goes through a reader that samples memory along the way. Both results are ratios, so the
 * limits do not hang on absolute times or sizes.
 */
import { comparar, type Medida, type Medir } from '@ferramentas/medidas/medida'
import { memoriaEmUso } from '@ferramentas/medidas/memoria'
import type { Banco, Busca } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { abrirServidor } from '@/servidor'
import { montarAtor } from '@/sessao/permissoes/ator'
import { carimbarRegra } from '../fazer/rondaRegra'
import type { Ronda } from '../tipos'
import { limitesDaJanela } from './janelas'
import aderenciaDasRondas from './servidor/aderenciaDasRondas.funcao'

const ATE = '2024-02-29'
const NOITES = 60
const LEITURAS = 48
/**
 * 48 readings a quarter of an hour apart fill the twelve hours from 19:00 to 07:00, the last one
 * at 06:45.
 */
const QUARTO_DE_HORA = 15 * 60_000

const rondaDe = (i: number): Ronda => ({
  id: `r${i}`,
  nome: `Viatura ${i}`,
  tipo: 'permanencia',
  clienteId: 'c',
  postoId: 'p',
  funcionarioId: null,
  funcionarioNome: null,
  checkpoints: [{ id: 'a', nome: 'Praça', lat: -22, lng: -43, raioM: 30, ordem: 1 }],
  janelasBase: [{ id: 'j', inicio: '19:00', fim: '07:00', pontoIds: ['a'], metaPct: 80 }],
})

/** Dois meses de noites de cada ronda. Responde o peso das trilhas. */
async function semear(banco: Banco, raiz: string, rondas: number): Promise<number> {
  let bytes = 0
  for (let i = 0; i < rondas; i++) {
    const { id, ...ronda } = rondaDe(i)
    const lote = banco.lote()
    lote.gravar(`${raiz}/rondas/${id}`, ronda)
    for (let n = 0; n < NOITES; n++) {
      // Counts backwards from ATE: n = 0 is 29 February and n = 59 is 1 January, the same 60 days
      // that contar asks for.
      const data = somarDias(ATE, -n)
      // In the track below, the readings whose index divides by nine, 6 of the 48, lie about ten
      // kilometres away, so each night mixes time on the point with time off it.
      const { deMs, ateMs } = limitesDaJanela(data, ronda.janelasBase![0]!)
      const trilha = Array.from({ length: LEITURAS }, (_, vez) => ({
        lat: -22,
        lng: vez % 9 ? -43 : -43.1,
        em: new Date(deMs + vez * QUARTO_DE_HORA).toISOString(),
        precisaoM: 12,
      }))
      // Only the tracks are weighed, as JSON text, because they are the divisor of the memory
      // measure.
      bytes += JSON.stringify(trilha).length
      lote.gravar(`${raiz}/rondas_execucoes/${id}-${n}`, {
        rondaId: id,
        rondaNome: ronda.nome,
        data,
        iniciadaEm: new Date(deMs).toISOString(),
        finalizadaEm: new Date(ateMs).toISOString(),
        status: 'concluida',
        trilha,
        regra: carimbarRegra(rondaDe(i), ''),
      })
    }
    // One batch per round, with the round and its 60 nights, written without setting off triggers.
    await banco.semGatilhos().escrever(lote)
  }
  return bytes
}

const CADA = 50

/** O banco, com a memória vista de tantas em tantas leituras. */
function comMemoria(banco: Banco, usos: number[]): Pick<Banco, 'buscar'> {
  let lidas = 0
  return {
    buscar: async (colecao: string, busca?: Busca) => {
      const achados = await banco.buscar<never>(colecao, busca)
      // Sampled while achados is still held, so the batch just read is part of the figure.
      if (++lidas % CADA === 0) usos.push(memoriaEmUso())
      return achados
    },
  }
}

async function doisMeses(): Promise<Medida[]> {
  const { banco, fechar } = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const bytes = await semear(banco, 'orgs/grande', 300)
  await semear(banco, 'orgs/pequena', 30)
  const conta = { uid: 'u', email: null, tipo: 'pessoa', daEquipe: false, funcionarioId: null } as const
  const contar = (orgId: string, leitor: Pick<Banco, 'buscar'> = banco) => {
    const ator = montarAtor({ conta, orgId, perfil: { uid: 'u', nome: 'Ana', role: 'Admin', ativo: true }, grupos: [] })
    const periodo = { de: somarDias(ATE, 1 - NOITES), ate: ATE }
    return aderenciaDasRondas.executar(periodo as never, { banco: leitor, ator } as Contexto as never)
  }
  // Ten times the rounds should cost about ten times as much; the limit of 12 leaves a little room
  // above that proportion.
  const tempo = await comparar(
    3,
    () => contar('grande'),
    () => contar('pequena'),
  )
  // The first sample is the baseline and must be taken before the run: the result is the highest
  // later sample minus this one, divided by the bytes of the large organisation.
  const usos = [memoriaEmUso()]
  await contar('grande', comMemoria(banco, usos))
  await fechar()
  return [
    { nome: 'a aderência de dois meses: 300 pontos base ÷ 30', valor: tempo, limite: 12 },
    {
      nome: 'a memória que ela ocupa ÷ o peso das trilhas que lê',
      valor: (Math.max(...usos) - usos[0]!) / bytes,
      limite: 0.5,
    },
  ]
}

export const medir: Medir = doisMeses
