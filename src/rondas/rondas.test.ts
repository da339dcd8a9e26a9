/*
 * Exercises the writing and deleting of rondas and their executions from an Operacional session,
 * comparing what the client may do with what the server stores. Setup and checks use the server's
 * own banco, while the attempts under test go through the session. The tests share one store and
 * must run in order: the last one deletes with the right that the second grants.
 */
import { apagarDocumento, atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { expect, test } from 'vitest'
import { setItem, updateItem } from '@/data/gravacao/itens'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { excluirExecucoes } from './acompanhar/excluirExecucoes'
import { asQueEscondem, semAsEmDobro } from './acompanhar/semAsEmDobro'
import { visivelA } from './programar/quemVe'
import type { ExecucaoRonda, Ronda } from './tipos'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, uids } = servidor
const RAIZ = 'orgs/alfa'
const NEGADO = { code: 'permission-denied' }

const daRonda = {
  nome: 'Perímetro',
  postoId: 'p1',
  funcionarioId: null,
  guardas: [{ funcionarioId: 'f1', nome: 'Rui' }],
}

test('só se mostra a ronda ao posto e às pessoas dela, e quem liga o início automático assina', async () => {
  // p2 is neither the posto nor a guard of this ronda, so the whole write is refused.
  await expect(setItem('rondas', 'r1', { ...daRonda, visivelA: ['p1', 'f1', 'p2'] })).rejects.toMatchObject(NEGADO)
  await setItem('rondas', 'r1', { ...daRonda, visivelA: visivelA(daRonda) })
  await updateItem('rondas', 'r1', { inicioAutomatico: { ativo: true, funcionarioId: 'f1', ligadoPor: 'Outro' } })
  // The client sent Outro as ligadoPor, but the stored name is another one: the value sent does
  // not count.
  expect(await banco.ler<Ronda>(`${RAIZ}/rondas/r1`)).toMatchObject({ inicioAutomatico: { ligadoPor: 'Marta' } })
})

test('o registro de uma ronda feita só sai com o direito, e deixando o motivo na trilha', async () => {
  const execucao = {
    id: 'e1',
    rondaId: 'r1',
    rondaNome: 'Perímetro',
    funcionarioId: 'f1',
    funcionarioNome: 'Rui',
    data: '2026-03-05',
    status: 'concluida',
  } as ExecucaoRonda
  const caminho = `${RAIZ}/rondas_execucoes/e1`
  await banco.gravar(caminho, { ...execucao })
  const motivo = 'Ronda de treino do guarda novo'

  // The reason is checked before the right: this user still lacks the right, yet the error is
  // about the five-letter text.
  await expect(excluirExecucoes([execucao], 'teste')).rejects.toThrow('Escreva o motivo (pelo menos 12 letras).')
  await expect(excluirExecucoes([execucao], motivo)).rejects.toMatchObject(NEGADO)
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: { acoes: { rondaExcluirRegistro: true } } })
  // Even with the right, deleting the document directly is refused. The record has to go through
  // excluirExecucoes, which leaves the reason in the logs.
  await expect(apagarDocumento(documentoPorCaminho(pagina.banco, caminho))).rejects.toMatchObject(NEGADO)
  expect(await banco.ler(caminho)).not.toBeNull()

  await excluirExecucoes([execucao], motivo)
  expect(await banco.ler(caminho)).toBeNull()
  const alvo = 'Perímetro — 05/03/2026 (Rui)'
  expect(await banco.buscar(`${RAIZ}/logs`, { filtros: [['docId', '==', 'e1']] })).toMatchObject([
    { alvo, setor: 'Operações', resumo: `Excluiu o registro da ronda "${alvo}". Motivo: ${motivo}` },
  ])
})

test('a volta que se exclui tira da vista a que só ela escondia, e não o que o telefone dessa ainda traz', async () => {
  const ronda = { id: 'r2', nome: 'Perímetro', tipo: 'percurso', horarios: ['08:00'] } as unknown as Ronda
  const justificativa = 'Encerrada automaticamente: a duração prevista da ronda terminou.'
  const daVolta = {
    rondaId: 'r2',
    data: '2026-03-05',
    status: 'incompleta',
    justificativa,
    totalCheckpoints: 2,
  } as const
  const ponto = { checkpointId: 'a', em: '2026-03-05T08:10:00-03:00' }
  // Sorted by id, so a-mao comes before sozinha; the destructuring below relies on that order.
  const feitas = async () =>
    (await banco.buscar<ExecucaoRonda>(`${RAIZ}/rondas_execucoes`, { filtros: [['rondaId', '==', 'r2']] })).toSorted(
      (a, b) => a.id.localeCompare(b.id),
    )
  const aVista = async () => semAsEmDobro(await feitas(), [ronda]).map(({ id }) => id)
  await banco.gravar(`${RAIZ}/rondas_execucoes/sozinha`, {
    ...{ ...daVolta, inicioAutomatico: true, hora: '08:00', iniciadaEm: '2026-03-05T08:00:00-03:00', passagens: [] },
  })
  await banco.gravar(`${RAIZ}/rondas_execucoes/a-mao`, {
    ...{ ...daVolta, iniciadaEm: '2026-03-05T08:03:00-03:00', passagens: [] },
  })
  // Both belong to the 08:00 round and neither has a passagem, so the one started by hand at 08:03
  // hides the automatic one.
  expect(await aVista()).toEqual(['a-mao'])
  const doTelefone = documentoPorCaminho(pagina.banco, `${RAIZ}/rondas_execucoes/sozinha`)
  // The phone's session cannot set excluida itself.
  await expect(atualizarDocumento(doTelefone, { excluida: true })).rejects.toMatchObject(NEGADO)

  const todas = await feitas()
  const [aMao, sozinha] = todas as [ExecucaoRonda, ExecucaoRonda]
  // Ao contrário, a que alguém começou mostra-se: o telefone dele pode ainda não ter dito por onde andou.
  const comPonto = { ...sozinha, passagens: [ponto] } as ExecucaoRonda
  expect(semAsEmDobro([aMao, comPonto], [ronda])).toEqual([comPonto])
  // Deleting the automatic one would not take a-mao along, so a-mao would come back into view.
  expect(asQueEscondem([comPonto], [aMao, comPonto], [ronda])).toEqual([])

  // The third argument names what only a-mao was hiding. Without it, deleting a-mao would bring
  // sozinha back into the list.
  await excluirExecucoes([aMao], 'Começou por engano', asQueEscondem([aMao], todas, [ronda]))
  expect(await aVista()).toEqual([])
  // The hidden document still accepts the phone's late passagem, and that alone makes it count
  // again.
  await atualizarDocumento(doTelefone, { passagens: [ponto] })
  expect(await aVista()).toEqual(['sozinha'])
})
