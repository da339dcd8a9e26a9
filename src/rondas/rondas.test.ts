import { apagarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { expect, test } from 'vitest'
import { setItem, updateItem } from '@/data/gravacao/itens'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { excluirExecucoes } from './acompanhar/excluirExecucoes'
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
  await expect(setItem('rondas', 'r1', { ...daRonda, visivelA: ['p1', 'f1', 'p2'] })).rejects.toMatchObject(NEGADO)
  await setItem('rondas', 'r1', { ...daRonda, visivelA: visivelA(daRonda) })
  await updateItem('rondas', 'r1', { inicioAutomatico: { ativo: true, funcionarioId: 'f1', ligadoPor: 'Outro' } })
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

  await expect(excluirExecucoes([execucao], 'teste')).rejects.toThrow('Escreva o motivo (pelo menos 12 letras).')
  await expect(excluirExecucoes([execucao], motivo)).rejects.toMatchObject(NEGADO)
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: { acoes: { rondaExcluirRegistro: true } } })
  await expect(apagarDocumento(documentoPorCaminho(pagina.banco, caminho))).rejects.toMatchObject(NEGADO)
  expect(await banco.ler(caminho)).not.toBeNull()

  await excluirExecucoes([execucao], motivo)
  expect(await banco.ler(caminho)).toBeNull()
  const alvo = 'Perímetro — 05/03/2026 (Rui)'
  expect(await banco.buscar(`${RAIZ}/logs`, { filtros: [['docId', '==', 'e1']] })).toMatchObject([
    { alvo, setor: 'Operações', resumo: `Excluiu o registro da ronda "${alvo}". Motivo: ${motivo}` },
  ])
})
