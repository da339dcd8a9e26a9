/*
 * Compares the example rounds with the example time clock on two different dates, asking that
 * nearly every round be done by someone who was at work.
 */
import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { expect, test } from 'vitest'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Ponto } from '@/ponto/tipos'
import type { ExecucaoRonda } from './tipos'

test.each(['2026-12-31', '2027-01-04'])('em %s, faz a ronda quem, pelo ponto, estava a trabalhar', async hoje => {
  const documentos = await demonstracaoDe(hoje)
  const ler = <T>(procurada: string) =>
    documentos.flatMap(({ colecao, id, dados }) => (colecao === procurada ? { ...dados, id } : [])) as T[]
  const batidasDe = porPessoa(
    ler<Ponto>('pontos')
      .filter(({ tipo }) => tipo)
      .sort((a, b) => (a.data < b.data ? -1 : 1)),
  )
  const feitas = ler<ExecucaoRonda>('rondas_execucoes')
  // Without a minimum, a handful of rounds, or none, could make the proportion below meaningless.
  expect(feitas.length).toBeGreaterThan(300)

  const ultimaBatida = ({ funcionarioId }: ExecucaoRonda, ate: string) =>
    batidasDe.get(funcionarioId!)?.findLast(({ data }) => data < ate)?.tipo
  // The last punch before the start must be an entry or a return, and the last before the end must
  // not be an exit. For a round still going, the end becomes '', no punch comes before it, and the
  // second check does not count against it.
  const semQuem = feitas.filter(
    ronda =>
      !['Entrada', 'Retorno Almoço'].includes(ultimaBatida(ronda, ronda.iniciadaEm) ?? '') ||
      ultimaBatida(ronda, ronda.finalizadaEm ?? '') === 'Saída',
  )
  expect(semQuem.length / feitas.length).toBeLessThan(0.1)
})
