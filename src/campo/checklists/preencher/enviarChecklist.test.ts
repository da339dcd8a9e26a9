import { expect, test, vi } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { execucaoJaMandada, gravarExecucao, type NovaExecucao } from './enviarChecklist'

const { pagina } = await entrarNoAmbienteDeTeste('Colaborador')
const execucao = { checklistId: 'm1', checklistNome: 'Abertura', postoId: null, clienteId: null } as NovaExecucao

test('o que já foi mandado se reconhece, também sem sinal; o que se recusa mais tarde também se sabe', async () => {
  expect(await execucaoJaMandada('e1')).toBeNull()
  expect(await gravarExecucao('e1', execucao, null)).toBe(true)
  expect(await execucaoJaMandada('e1')).toMatchObject(execucao)
  await expect(gravarExecucao('e1', execucao, null)).rejects.toThrow()

  pagina.semRede()
  expect(await gravarExecucao('e2', execucao, null)).toBe(false)
  expect(await execucaoJaMandada('e2')).toMatchObject(execucao)

  const aoRecusar = vi.fn()
  expect(await gravarExecucao('e3', { ...execucao, checklistId: '' }, null, aoRecusar)).toBe(false)
  pagina.voltarRede()
  await vi.waitFor(() => expect(aoRecusar).toHaveBeenCalledOnce())
})
