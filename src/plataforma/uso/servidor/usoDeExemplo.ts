/*
 * Makes up usage for a demonstration client, one batch per day, in the shape the real batches
 * have. The draw is seeded with client and day, and the totals are added up from the same lists
 * stored beside them, so totals and details agree. abrirUsoDeExemplo gathers the days and writes
 * them together.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { type Dia, diaDaSemana, diasDoMes, mesAnterior } from '@/data/calendario/dias'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { somaDe } from '@/data/empresa/somaDe'

/** O que cada tela lê num dia de semana, de que coleção, e quantos bytes tem um registro dela. */
const LEITURAS = [
  { tela: 'agenda-escala', colecao: 'turnos', leituras: 9_000, bytes: 420 },
  { tela: 'prefolha', colecao: 'pontos', leituras: 7_500, bytes: 610 },
  { tela: 'funcionarios', colecao: 'funcionarios', leituras: 3_200, bytes: 1_900 },
  { tela: 'faturas', colecao: 'faturas', leituras: 900, bytes: 1_400 },
  { tela: 'rondas', colecao: 'rondas_execucoes', leituras: 700, bytes: 800 },
]
/**
 * Here ms is the time of one call; usoDoDia multiplies it by the number of calls, so the batch
 * stores total time.
 */
const CHAMADAS = [
  { funcao: 'esocialAcao', chamadas: 60, ms: 380 },
  { funcao: 'despesaGravar', chamadas: 35, ms: 120 },
  { funcao: 'assinaturaAcao', chamadas: 12, ms: 240 },
]
const BYTES_DE_UMA_FOTO = 180_000

export function usoDoDia(orgId: string, dia: Dia) {
  const sorteio = criarSorteio(`uso ${orgId} ${dia}`)
  const fimDeSemana = [0, 6].includes(diaDaSemana(dia))
  // Varies a base number by about 20% either way, and divides by 400 at weekends to leave a
  // quarter: 9,000 reads become 7,200 to 10,800 on a weekday and 1,800 to 2,700 on a Saturday or
  // Sunday.
  const perto = (n: number) => Math.round((n * sorteio.inteiro(80, 120)) / (fimDeSemana ? 400 : 100))
  const telas = LEITURAS.map(({ tela, colecao, leituras, bytes }) => {
    // Drawn once and used for both reads and bytes, so that they match; calling perto again for
    // the bytes would make them disagree.
    const l = perto(leituras)
    return { tela, colecao, l, b: l * bytes, g: perto(leituras / 40) }
  })
  const funcoes = CHAMADAS.map(({ funcao, chamadas, ms }) => {
    const n = perto(chamadas)
    return { funcao, n, ms: n * ms }
  })
  const arquivos = perto(240)
  return {
    orgId,
    dia,
    mes: dia.slice(0, 7),
    shard: 0,
    envios: 1,
    leituras: somaDe(telas, ({ l }) => l),
    gravacoes: somaDe(telas, ({ g }) => g),
    exclusoes: perto(15),
    bytes: somaDe(telas, ({ b }) => b),
    chamadas: somaDe(funcoes, ({ n }) => n),
    chamadasMs: somaDe(funcoes, ({ ms }) => ms),
    arquivos,
    arquivosBytes: arquivos * BYTES_DE_UMA_FOTO,
    telas: Object.fromEntries(telas.map(({ tela, l, b, g }) => [tela, { l, b, g }])),
    colecoes: Object.fromEntries(telas.map(({ colecao, l, b }) => [colecao, { l, b }])),
    funcoes: Object.fromEntries(funcoes.map(({ funcao, n, ms }) => [funcao, { n, ms }])),
    demo: true,
  }
}

/** O mês passado e o de agora até ontem: o dia de hoje é o que as pessoas usarem mesmo. */
export async function abrirUsoDeExemplo(banco: Banco, orgId: string, hoje: Dia): Promise<void> {
  const mes = hoje.slice(0, 7)
  const lote = banco.lote()
  // diasDoMes gives the whole month, so the comparison below drops today and the days ahead. On
  // the 1st only the previous month is written.
  for (const dia of [...diasDoMes(mesAnterior(mes)), ...diasDoMes(mes)])
    if (dia < hoje) lote.gravar(`uso_dados/${orgId}_${dia}_0`, usoDoDia(orgId, dia))
  await banco.escrever(lote)
}
