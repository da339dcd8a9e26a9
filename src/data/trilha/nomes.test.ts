/*
 * Stores one person and one place, builds an entry that cites them by id, and checks that comNomes
 * writes their names in its target, summary and changes.
 */
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { comNomes } from './nomes'
import { montarRegistroDeAuditoria } from './registro'

const { servidor } = await entrarNoAmbienteDeTeste('Admin')

test('quem lê a trilha vê o nome das pessoas e dos lugares, e o id só de quem já não existe', async () => {
  const guardar = (caminho: string, nome: string) => servidor.banco.gravar(`orgs/alfa/${caminho}`, { nome })
  await Promise.all([guardar('funcionarios/f1', 'Ana Lima'), guardar('postos/p1', 'Portaria')])
  // 'apagado' is never stored, so it must survive as an id. Neither version holds a person's name,
  // so 'Ana Lima' can only come from the lookup through funcionarioId.
  const antes = { funcionarioId: 'f1', postoId: 'apagado' }
  const depois = { postoId: 'p1', cobertura: { funcionarioId: 'f1', hora: '07:00' } }
  const marta = { uid: 'u', nome: 'Marta' }
  const [turno] = await comNomes([
    montarRegistroDeAuditoria({ acao: 'alteracao', colecao: 'turnos', docId: 't1', antes, depois }, marta)!,
  ])
  expect(turno).toMatchObject({
    alvo: 'Ana Lima',
    resumo: 'Alterou turno "Ana Lima": Posto, Cobertura',
    mudancas: [
      { campo: 'Posto', antes: 'apagado', depois: 'Portaria' },
      { campo: 'Cobertura', antes: '—', depois: 'Colaborador: Ana Lima; Hora: 07:00' },
    ],
  })
})
