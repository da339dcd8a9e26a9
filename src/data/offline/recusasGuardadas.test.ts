/*
 * Runs the stored queue and its refusals against a test server, through lost connections, page
 * reloads and account changes. Writes are made offline and left unawaited, then the page reloads
 * and the listener rebuilds the visible list from what the device kept. Changes arrive
 * asynchronously and in real time, so expectations are polled until they hold.
 */
import { autenticacao } from '@nuvem/cliente/contas'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { esperar } from '@nuvem/cliente/tarefas'
import { SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test, vi } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { addItem, updateItem } from '../gravacao/itens'
import { dispensarPendencia, pendenciasAtuais, pendenciasRecusadas, repetirPendencia } from './pendencias'
import { ouvirRecusasGuardadas } from './recusasGuardadas'

const { servidor } = await entrarNoAmbienteDeTeste('Admin')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
/**
 * Cutting the label at " de " drops the date and time, which change on every run.
 */
const avisos = () => pendenciasAtuais().map(({ rotulo, motivo }) => [rotulo.split(' de ')[0], !!motivo])
const mostra = (esperados: unknown[]) => vi.waitFor(() => expect(avisos()).toEqual(esperados))

async function abrirSemRede() {
  const pagina = await entrarNoTeste(servidor, 'Admin')
  let parar = ouvirRecusasGuardadas()
  // The closure reads the variable at the end, so it stops whichever listener the last reload
  // installed.
  onTestFinished(() => parar())
  pagina.semRede()
  return {
    pagina,
    // Waits until the queue holds the expected writes, otherwise the reload could lose them. The
    // new client must be made current before listening again, because the listener subscribes to
    // the current one.
    async recarregar(quantas = 0) {
      await vi.waitFor(() => expect(pagina.nuvem.quantasEsperam).toBeGreaterThanOrEqual(quantas))
      parar()
      await pagina.recarregar()
      usarNuvem(pagina.nuvem)
      parar = ouvirRecusasGuardadas()
    },
  }
}

test('o que esperava continua à vista depois de recarregar, e só para quem o fez', async () => {
  const { pagina, recarregar } = await abrirSemRede()
  void addItem('grupos', { nome: 'Da Ana' })
  await recarregar(1)
  await mostra([['Grupo', false]])

  pagina.voltarRede()
  await mostra([])
  pagina.semRede()
  void addItem('grupos', { nome: 'Também dela' })
  await recarregar(1)
  await mostra([['Grupo', false]])
  await autenticacao().entrar(servidor.emailDe('RH'), SENHA_DE_TESTE)
  expect(avisos()).toEqual([])
  pagina.voltarRede()
  await autenticacao().entrar(servidor.emailDe('Admin'), SENHA_DE_TESTE)
  await vi.waitFor(async () => expect(await banco.buscar(`${RAIZ}/grupos`, { filtros: [] })).toHaveLength(2))
  await mostra([])
})

test('o recusado fica no aparelho até alguém ler por quê; o que nascia pode ser mandado de novo', async () => {
  await banco.gravar(`${RAIZ}/despesas_campo/d1`, { porUid: servidor.uids.Admin, situacao: 'aprovada' })
  const fotos = () => banco.buscar(`${RAIZ}/despesas_campo_fotos`, { filtros: [] })
  const { pagina, recarregar } = await abrirSemRede()
  // Updating a missing document is refused with no way to repeat it; only data carrying a creation
  // field gets one, as the photo does.
  void updateItem('grupos', 'apagado', { nome: 'Tarde demais' })
  void addItem('despesas_campo_fotos', { despesaCampoId: 'd1', porUid: servidor.uids.Admin, dataUrl: '' })
  await recarregar(2)
  const recusadas = () => pendenciasRecusadas(pendenciasAtuais()).map(({ guardada }) => !!guardada?.repetir)
  pagina.voltarRede()
  // Sorted because the two refusals may arrive in either order.
  await vi.waitFor(() => expect(recusadas().sort()).toEqual([false, true]))
  await recarregar()
  await vi.waitFor(() => expect(recusadas().sort()).toEqual([false, true]))

  // Reopening the expense lets the repeated photo through.
  await banco.atualizar(`${RAIZ}/despesas_campo/d1`, { situacao: 'pendente' })
  for (const recusada of pendenciasAtuais())
    if (recusada.guardada?.repetir) repetirPendencia(recusada)
    else dispensarPendencia(recusada.id)
  await vi.waitFor(async () => expect(await fotos()).toHaveLength(1))
  await recarregar()
  // Outlasts the 500 ms delay before the list is rebuilt, so a leftover notice or a second photo
  // would show up.
  await esperar(1_000)
  expect([avisos(), (await fotos()).length]).toEqual([[], 1])
})
