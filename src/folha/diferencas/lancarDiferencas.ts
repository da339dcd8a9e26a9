/*
 * Turns the differences chosen for people in a month already paid into payroll entries, writes
 * them together and puts the outcome into sentences. A month is picked for each person, and the
 * entries are kept in a map by id. That same map later turns the ids and refusals that come back
 * from the write into names, months and counts. Someone with no month to go to becomes a refusal
 * and does not hold back the others. A failed write comes back as `erro` instead of being thrown.
 */
import type { Mes } from '@/data/calendario/dias'
import { competenciaPorExtenso, mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { emLista } from '@/data/texto/basico'
import { motivoDoErro } from '@/sessao/erros/frases'
import { GravacaoInterrompida, gravarLancamentos } from '../lancamentos/gravarLancamentos'
import type { Acerto } from './acertos'
import { type EscolhaDoAfastamento, propostasEscolhidas } from './linhaComplementarDaPessoa'
import type { PessoaComDiferencas } from './tipos'

interface Pedido extends EscolhaDoAfastamento {
  pessoas: readonly PessoaComDiferencas[]
  mesPago: Mes
  destino: Mes | null
  acertos: ReadonlyMap<string, Acerto[]>
}

const RECUSAS_A_VISTA = 3
const SEM_FOLHA_ABERTA = 'Não há folha aberta depois deste mês para receber a diferença.'

/** O id sai do que a pessoa já tem acertado: duas abas que lançam a mesma diferença gravam um lançamento só. */
const lancamentosDe = (d: PessoaComDiferencas, competencia: Mes, pedido: Pedido) =>
  propostasEscolhidas(d, pedido).map(({ natureza, valorCentavos, motivo }) => ({
    id: ['dif', pedido.mesPago, d.funcionarioId, natureza, pedido.acertos.get(d.funcionarioId)?.length ?? 0].join('_'),
    competencia,
    empresaId: d.empresaId,
    funcionarioId: d.funcionarioId,
    funcionarioNome: d.funcionarioNome,
    natureza,
    valorCentavos,
    descricao: motivo,
    referencia: pedido.mesPago,
    origem: 'diferenca',
  }))

type Lancamento = ReturnType<typeof lancamentosDe>[number]

export const nomeDoMes = (mes: Mes): string => competenciaPorExtenso(mes).split(' ')[0]!

/** Quanto entrou em cada mês, a começar pelo da maioria. */
function oQueEntrou(lancados: readonly Lancamento[], destino: Mes | null): string {
  // The target month comes first and the rest follow in text order, which for year-month strings
  // is date order: with `destino` 2024-05, entries in 2024-04 and 2024-05 are told as 05, then 04.
  const porMes = [...agruparPor(lancados, ({ competencia }) => competencia)].sort(
    ([a], [b]) => Number(b === destino) - Number(a === destino) || a.localeCompare(b),
  )
  const gente = (dele: readonly Lancamento[]) => new Set(dele.map(({ funcionarioId }) => funcionarioId)).size
  const [[mes, primeiros] = ['', []], ...outros] = porMes
  const quantos = `${primeiros.length} lançamento(s) de ${gente(primeiros)} pessoa(s) na folha de`
  if (!outros.length) return `${quantos} ${mesBr(mes)}`
  return emLista([
    `${quantos} ${nomeDoMes(mes)}`,
    ...outros.map(([mes, dele]) => `${dele.length} de ${gente(dele)} na de ${nomeDoMes(mes)}`),
  ])
}

export async function lancarDiferencasNoMesSeguinte(pedido: Pedido): Promise<{ feito?: string; erro?: string }> {
  const { pessoas, mesPago, destino } = pedido
  const lancamentos = new Map<string, Lancamento>()
  const recusados: string[] = []
  for (const d of pessoas) {
    // Only `undefined` falls back to `destino`. A `null` means this person has no open month, and
    // `??` would wrongly send the entry to the month of the others.
    const mes = d.entraEm === undefined ? destino : d.entraEm
    if (mes) for (const lancamento of lancamentosDe(d, mes, pedido)) lancamentos.set(lancamento.id, lancamento)
    else recusados.push(`${d.funcionarioNome}: ${SEM_FOLHA_ABERTA}`)
  }
  if (!lancamentos.size && recusados.length) return { erro: SEM_FOLHA_ABERTA }
  try {
    const { ids, recusas } = await gravarLancamentos([...lancamentos.values()])
    const lancados = ids.flatMap(id => lancamentos.get(id) ?? [])
    // Refusals from the write go ahead of those for want of a month, so they are the first to fill
    // the few that are shown: of 5 refusals, 3 are spelled out and the rest become "e mais 2".
    recusados.unshift(...recusas.map(({ id, erro }) => `${lancamentos.get(id)?.funcionarioNome}: ${erro}`))
    const ditas = recusados.slice(0, RECUSAS_A_VISTA)
    const caladas = recusados.length - ditas.length
    return {
      ...(lancados.length > 0 && {
        feito: `${oQueEntrou(lancados, destino)}. ${mesBr(mesPago)} continua como foi pago.`,
      }),
      ...(recusados.length > 0 && { erro: `Não lançado: ${ditas.join(' · ')}${caladas ? ` e mais ${caladas}` : ''}` }),
    }
  } catch (erro) {
    // Only `GravacaoInterrompida` says what was saved before the stop; with any other error the
    // count shown is 0.
    const entraram = erro instanceof GravacaoInterrompida ? erro.gravados.ids.length : 0
    // Taken from everything that was to be written, not just from what went in, so a month named
    // here may have received nothing.
    const meses = [...new Set([...lancamentos.values()].map(({ competencia }) => mesBr(competencia)))]
    return {
      erro: `Parou no meio (${entraram} lançado(s)): ${motivoDoErro(erro)}. O que já entrou aparece em Lançamentos de ${emLista(meses)}; o resto continua aqui.`,
    }
  }
}
