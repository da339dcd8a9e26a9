/*
 * Measures whether two tasks stay fast as the data grows: opening one week of the agenda after two
 * years of nights against one month, and filtering and counting 5,000 people against 500. Each
 * measurement builds its own data, gives the large and the small case to `comparar`, and returns
 * the value with its limit. Setting two cases of the same run against each other makes the result
 * depend less on the machine than an absolute time would.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import type { Prestador } from '@/cadastro/prestador'
import { somarDias } from '@/data/calendario/dias'
import { abrirServidor } from '@/servidor'
import { indexarPresencasPorEvento, numerosDoEvento } from './noite/contasDaNoite'
import { filtrarPrestadores, resumoDoCadastro } from './prestadores/filtrosDosPrestadores'
import type { Evento } from './tipos'
import type { PresencaDeEvento } from './tiposDaNoite'

const HOJE = '2026-06-30'
const NOITES_POR_DIA = 4
const PESSOAS_POR_NOITE = 30

/** A agenda de uma semana não fica mais lenta com os anos que passam. */
async function medirAgenda() {
  const servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const banco = servidor.banco.semGatilhos()
  // 'longo' gets 730 × 4 = 2,920 nights and 87,600 presences, 'curto' 120 and 3,600, yet the last
  // seven days are the same in both.
  for (const [ambiente, dias] of [
    ['longo', 730],
    ['curto', 30],
  ] as const)
    for (let dia = 0; dia < dias; dia++) {
      const lote = banco.lote()
      const data = somarDias(HOJE, -dia)
      for (let n = 0; n < NOITES_POR_DIA; n++) {
        const id = `${data}-${n}`
        const pessoas = Array.from({ length: PESSOAS_POR_NOITE }, (_, p) => `p${p}`)
        const escalados = pessoas.map(prestadorId => ({ prestadorId, nome: prestadorId, funcao: 'Copa' }))
        lote.criar(`orgs/${ambiente}/eventos/${id}`, {
          data,
          localId: `c${n}`,
          vagas: [],
          escalados,
          status: 'Encerrado',
        })
        for (const prestadorId of pessoas)
          lote.criar(`orgs/${ambiente}/eventos_presencas/${id}__${prestadorId}`, { data, eventoId: id, prestadorId })
      }
      await banco.escrever(lote)
    }
  const abrir = async (ambiente: string) => {
    const daSemana = { filtros: [['data', '>=', somarDias(HOJE, -6)]] as ['data', '>=', string][] }
    const eventos = await banco.buscar<Evento>(`orgs/${ambiente}/eventos`, daSemana)
    const presencas = await banco.buscar<PresencaDeEvento>(`orgs/${ambiente}/eventos_presencas`, daSemana)
    const indice = indexarPresencasPorEvento(presencas)
    for (const evento of eventos) numerosDoEvento(evento, indice)
    // Seven days of 4 nights with 30 people make 840 presences. With fewer, a fast time would only
    // mean that less was read.
    if (presencas.length !== 7 * NOITES_POR_DIA * PESSOAS_POR_NOITE) throw new Error('A semana não veio inteira.')
  }
  const valor = await comparar(
    15,
    () => abrir('longo'),
    () => abrir('curto'),
  )
  await servidor.fechar()
  return { nome: 'a semana da agenda com dois anos de noites ÷ com um mês', valor, limite: 1.5 }
}

/**
 * The remainders spread the cases: one in three is 'Copa', one in nine 'Inativo', one in seven has
 * no Pix key, and `cnvValidade` runs from 30 days before HOJE (i = 0) to 169 after (i = 199)
 * before repeating.
 */
const cadastro = (quantos: number): Prestador[] =>
  Array.from({ length: quantos }, (_, i) => ({
    id: `p${i}`,
    nome: `Pessoa número ${i}`,
    cpf: String(10_000_000_000 + i),
    funcoes: [i % 3 ? 'Vigilante' : 'Copa'],
    status: i % 9 ? 'Ativo' : 'Inativo',
    cnvValidade: somarDias(HOJE, (i % 200) - 30),
    pixChave: i % 7 ? 'x' : '',
  }))

async function medirCadastro() {
  const contexto = { hoje: HOJE, comRosto: new Set<string>() }
  const procurar = (todos: readonly Prestador[]) => {
    filtrarPrestadores(todos, { busca: 'numero 4', status: 'Ativo' }, contexto)
    resumoDoCadastro(todos, contexto)
  }
  const grande = cadastro(5_000)
  // Ten separate lists, used in turn, so the small side doesn't keep going over the same 500
  // objects while the large one goes through 5,000.
  const pequenos = Array.from({ length: 10 }, () => cadastro(500))
  let vez = 0
  const valor = await comparar(
    30,
    () => procurar(grande),
    () => procurar(pequenos[vez++ % pequenos.length]!),
  )
  // The large list is ten times the small one, so a limit of 12 leaves little room beyond linear
  // growth.
  return { nome: 'filtrar e contar 5.000 prestadores ÷ 500', valor, limite: 12 }
}

export const medir: Medir = async () => [await medirAgenda(), await medirCadastro()]
