/*
 * Measures whether a large environment slows down queries, other environments, memory and
 * returning pages. Two environments are seeded with the same pattern of clock records, 300,000 in
 * one and 6,000 in the other, and test connections then query them. Each result is a ratio with a
 * limit, so it depends less on the speed of the machine. Seeding comes first because it creates
 * the administrators that the connections sign in as, and it yields the sequence number used by
 * the last measurement.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as esperar } from 'node:timers/promises'
import { comparar, cronometrar, type Medida, type Medir } from '@ferramentas/medidas/medida'
import { memoriaEmUso } from '@ferramentas/medidas/memoria'
import { novoId } from '@nuvem/comum/caminhos'
import type { ConsultaCrua, Filtro } from '@nuvem/comum/consulta'
import { FioDeTeste } from '@nuvem/servidor/canal/fioDeTeste'
import type { Servidor } from '@nuvem/servidor/servidor'
import { abrirServidor } from '@/servidor'
import { criarAmbiente } from '@/sessao/servidor/ambientes'

/**
 * With 30 days and two records a day, these give 300,000 and 6,000 records. The measurement names
 * in `medirConsultas` repeat those totals as text and must change along with them.
 */
const PESSOAS = { grande: 5_000, pequeno: 100 }
const POR_POSTO = 10
/**
 * Days are zero-padded so that comparing them as text, as the month filters do, follows the
 * calendar.
 */
const DIAS = Array.from({ length: 30 }, (_, i) => `2026-11-${String(i + 1).padStart(2, '0')}`)
const SENHA = 'senha das medidas'

type Ambiente = keyof typeof PESSOAS
type Ligar = (ambiente: Ambiente) => Promise<FioDeTeste>

const NO_MES: Filtro[] = [
  ['data', '>=', '2026-11-01'],
  ['data', '<=', '2026-11-30'],
]
/**
 * `busca` is spread last, so its filters, order and limit replace the empty defaults.
 */
const batidas = (ambiente: Ambiente, busca: Partial<ConsultaCrua>): ConsultaCrua => ({
  colecao: `orgs/${ambiente}/pontos`,
  filtros: [],
  ordem: [],
  ...busca,
})
const mesDaPessoa = (pessoa: number) => ({
  filtros: [['funcionarioId', '==', `pessoa-${pessoa}`] as Filtro, ...NO_MES],
})

/**
 * Person 7, post 3 and clock 3 exist in both environments, and each search matches the same number
 * of records in either: 60 for the person's month, 20 for the post's day and 600 for its month.
 * Only the amount of surrounding data differs.
 */
const DO_RELOGIO: Record<string, Partial<ConsultaCrua>> = {
  'o mês de uma pessoa': mesDaPessoa(7),
  'o dia de um posto': {
    filtros: [
      ['postoId', '==', 'posto-3'],
      ['data', '==', '2026-11-15'],
    ],
  },
  'o mês de um posto': { filtros: [['postoId', '==', 'posto-3'], ...NO_MES] },
  'o maior NSR de um relógio': { filtros: [['dispositivoId', '==', 'relogio-3']], ordem: [['nsr', 'desc']], limite: 1 },
}

/**
 * `dia` is an index into `DIAS`, starting at zero, and `vez` is 0 for the entry and 1 for the
 * exit. The NSR never repeats within a clock, because each round takes a block of ten numbers:
 * person 37 leaving on index 14 uses clock 3 and gets (28 + 1) × 10 + 7 + 1 = 298.
 */
function batida(pessoa: number, dia: number, vez: number) {
  const posto = Math.floor(pessoa / POR_POSTO)
  const hora = vez ? '19:00' : '07:00'
  return {
    funcionarioId: `pessoa-${pessoa}`,
    funcionarioNome: `Pessoa de exemplo número ${pessoa}`,
    postoId: `posto-${posto}`,
    dispositivoId: `relogio-${posto}`,
    nsr: (dia * 2 + vez) * POR_POSTO + (pessoa % POR_POSTO) + 1,
    data: DIAS[dia],
    hora,
    timestamp: `${DIAS[dia]}T${hora}:00-03:00`,
    tipo: vez ? 'saida' : 'entrada',
    hash: novoId(64),
  }
}

/** Um mês com duas batidas por pessoa e por dia; devolve a sequência em que acabou o penúltimo. */
async function semear(servidor: Servidor, ambiente: Ambiente): Promise<number> {
  const admin = { nome: 'Administrador', email: `admin@${ambiente}.example`, senha: SENHA }
  await criarAmbiente(servidor, { id: ambiente, nome: 'Medidas' }, admin)
  const banco = servidor.banco.semGatilhos()
  const seqs: number[] = []
  for (const dia of DIAS.keys()) {
    // One batch per day gives one sequence number per day, which is what lets the function tell
    // where a given day ended.
    const lote = banco.lote()
    for (let pessoa = 0; pessoa < PESSOAS[ambiente]; pessoa++)
      for (const vez of [0, 1]) lote.gravar(`orgs/${ambiente}/pontos/${novoId()}`, batida(pessoa, dia, vez))
    seqs.push((await banco.escrever(lote)).seqs[ambiente]!)
  }
  // This is the end of day 29, so whoever resumes from here lacks only the records of day 30.
  return seqs.at(-2)!
}

async function ler(fio: FioDeTeste, consulta: ConsultaCrua): Promise<void> {
  await fio.pedir({ t: 'ler', consulta })
  // Emptied after each read so that the messages of earlier reads do not pile up in the
  // connection.
  fio.recebidas.length = 0
}

async function medirConsultas(ligar: Ligar): Promise<Medida[]> {
  const grande = await ligar('grande')
  const pequeno = await ligar('pequeno')
  const medidas: Medida[] = []
  for (const [nome, busca] of Object.entries(DO_RELOGIO)) {
    const valor = await comparar(
      40,
      () => ler(grande, batidas('grande', busca)),
      () => ler(pequeno, batidas('pequeno', busca)),
    )
    medidas.push({ nome: `${nome}: entre 300.000 batidas ÷ entre 6.000`, valor, limite: 3 })
  }
  return medidas
}

/** Pede o mês inteiro e só conta os bytes: abrir o JSON é trabalho da página, e aqui pararia o servidor. */
function pedirOMes(fio: FioDeTeste): Promise<number> {
  // Once its listeners are gone, the connection no longer handles replies itself, so it cannot
  // serve ordinary requests afterwards. That is why `medirOMes` opens separate connections for
  // this.
  fio.soquete.removeAllListeners('message')
  fio.enviar({ t: 'ler', n: 1, consulta: batidas('grande', { filtros: NO_MES }) })
  let bytes = 0
  // Resolves with the total size when the final part arrives. Only the first 200 bytes of each
  // part are searched for the end mark, which avoids scanning the whole content.
  return new Promise(acabou =>
    fio.soquete.on('message', (parte: Buffer) => {
      bytes += parte.length
      if (parte.subarray(0, 200).includes('"fim":true')) acabou(bytes)
    }),
  )
}

async function medirOMes(ligar: Ligar): Promise<Medida[]> {
  const leitora = await ligar('grande')
  const parada = await ligar('grande')
  const outro = await ligar('pequeno')
  let bytes = 0
  let maiorEspera = 0
  // Not awaited here: the large read has to be in progress while the loop below times the other
  // environment.
  const leitura = cronometrar(async () => {
    bytes = await pedirOMes(leitora)
  })
  // `bytes` stays at zero until the month has fully arrived, so the small reads repeat for as long
  // as the large one lasts, and at least one is timed.
  while (!bytes)
    maiorEspera = Math.max(maiorEspera, await cronometrar(() => ler(outro, batidas('pequeno', mesDaPessoa(7)))))
  const tempo = await leitura

  const antes = memoriaEmUso()
  // The pause comes before the request, so the reply has nobody consuming it and whatever is
  // produced has to wait in memory.
  parada.soquete.pause()
  void pedirOMes(parada)
  // Waits as long as the complete read took, enough time for a sender that ignores the pause to
  // pile up the month.
  await esperar(tempo)
  // Memory can also fall in the meantime, and a negative difference counts as zero.
  const presos = Math.max(0, memoriaEmUso() - antes)
  parada.fechar()
  return [
    { nome: 'a maior espera de outro ambiente ÷ o tempo de ler o mês', valor: maiorEspera / tempo, limite: 0.1 },
    { nome: 'a memória presa por quem pede o mês e não lê ÷ o tamanho dele', valor: presos / bytes, limite: 0.25 },
  ]
}

async function medirAVolta(ligar: Ligar, ontem: number): Promise<Medida> {
  const fio = await ligar('grande')
  // Without `desde` a page receives all 60 records of its person; with yesterday's sequence only
  // the 2 of day 30 are new.
  const abrirCemPaginas = (desde?: number) => async () => {
    for (let pessoa = 0; pessoa < 100; pessoa++) {
      await fio.ouvir(batidas('grande', mesDaPessoa(pessoa)), desde)
      // Each page stops listening before the next one opens, otherwise a hundred live queries
      // would accumulate. The numbers come from `respostas`, so it is cleared only afterwards.
      for (const n of fio.respostas.keys()) fio.enviar({ t: 'parar', n })
      fio.respostas.clear()
      fio.recebidas.length = 0
    }
  }
  const valor = await comparar(5, abrirCemPaginas(ontem), abrirCemPaginas())
  return { nome: '100 páginas que voltam com a cópia de ontem ÷ sem cópia', valor, limite: 2 }
}

export const medir: Medir = async () => {
  const dados = mkdtempSync(join(tmpdir(), 'medidas-'))
  const servidor = await abrirServidor({ porta: 0, dados, registro: 'calado' })
  const ligar: Ligar = async ambiente => {
    const { token } = await servidor.contas.entrar(`admin@${ambiente}.example`, SENHA, 'medidas')
    return FioDeTeste.ligar(servidor.endereco, token)
  }
  try {
    await semear(servidor, 'pequeno')
    const ontem = await semear(servidor, 'grande')
    // The elements are awaited in order, so no measurement runs while another is being timed.
    // `ontem` belongs to the large environment, the one `medirAVolta` reads.
    return [...(await medirConsultas(ligar)), ...(await medirOMes(ligar)), await medirAVolta(ligar, ontem)]
  } finally {
    await servidor.fechar()
    rmSync(dados, { recursive: true, force: true })
  }
}
