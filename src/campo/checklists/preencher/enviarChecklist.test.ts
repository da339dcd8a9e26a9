/*
 * Checks recording an execution and finding it again, with and without network. The steps of the
 * single test share one server and one page, so their order matters: e1 goes in online, then the
 * network drops for e2 and e3, and comes back at the end.
 */
import { onde } from '@nuvem/cliente/banco'
import { expect, test, vi } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { execucaoJaMandada, gravarExecucao, type NovaExecucao } from './enviarChecklist'

const { pagina, servidor } = await entrarNoAmbienteDeTeste('Colaborador')
const execucao = {
  ...{ checklistId: 'm1', checklistNome: 'Abertura', postoId: null, clienteId: null, data: hoje() },
  funcionarioUid: servidor.uids.Colaborador,
} as NovaExecucao

test('o que já foi mandado se reconhece, também sem sinal; o que se recusa mais tarde também se sabe', async () => {
  expect(await execucaoJaMandada('e1')).toBeNull()
  expect(await gravarExecucao('e1', execucao, null)).toBe(true)
  expect(await execucaoJaMandada('e1')).toMatchObject(execucao)
  // The id is created, never overwritten, so a second send of e1 is refused.
  await expect(gravarExecucao('e1', execucao, null)).rejects.toThrow()

  pagina.semRede()
  expect(await gravarExecucao('e2', execucao, null)).toBe(false)
  expect(await execucaoJaMandada('e2')).toMatchObject(execucao)
  // Nos de hoje aparece como feito: ninguém o preenche outra vez.
  const deHoje = await lerUmaVez('checklists_execucoes', onde('data', '==', hoje()))
  expect(deHoje.map(({ id }) => id)).toContain('e2')

  const aoRecusar = vi.fn()
  // Offline, the invalid execution is merely pending and answers false; the refusal arrives
  // through aoRecusar once the network returns.
  expect(await gravarExecucao('e3', { ...execucao, checklistId: '' }, null, aoRecusar)).toBe(false)
  pagina.voltarRede()
  await vi.waitFor(() => expect(aoRecusar).toHaveBeenCalledOnce())
})
