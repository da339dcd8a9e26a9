/*
 * Checks against a test server that the rules for cost centres and for the chart of accounts hold
 * without the screen's own validation. Both tests write to the same environment, signed in as
 * "Financeiro". The switch to "RH" comes at the very end, because what precedes it needs the first
 * profile.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { addItem, deleteItem, setItem, updateItem } from '@/data/gravacao/itens'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { gravarPlano } from './gravarPlano'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const NEGADO = { code: 'permission-denied' }
const NOVA = { id: 'cat-1', nome: 'Canil', grupo: 'custo-operacional' } as const

test('sem a tela, os centros continuam únicos e em dois níveis', async () => {
  const criar = (dados: object) => addItem('centros_custo', { ativo: true, ...dados })
  const mudar = (id: string, dados: object) => updateItem('centros_custo', id, dados)
  const frota = await criar({ nome: 'Frota', codigo: 'F' })
  const outro = await criar({ nome: 'Outro' })
  const motos = await criar({ nome: 'Motos', paiId: frota })
  await expect(criar({ nome: 7 })).rejects.toMatchObject(NEGADO)
  // In order: same name despite accent, case and spaces; same code in another case; a third level;
  // a parent with a child moved under another centre; a parent archived while its child is active.
  for (const tentar of [
    () => criar({ nome: ' frôta ' }),
    () => criar({ nome: 'Carros', codigo: 'f' }),
    () => criar({ nome: 'Capacetes', paiId: motos }),
    () => mudar(frota, { paiId: outro }),
    () => mudar(frota, { ativo: false }),
  ])
    await expect(tentar()).rejects.toMatchObject({ code: 'failed-precondition' })
  await mudar(motos, { nome: 'Motocicletas' })
  // Child first, then parent: the reverse order was refused above. Reactivating the child under an
  // archived parent is accepted.
  await mudar(motos, { ativo: false })
  await mudar(frota, { ativo: false })
  await mudar(motos, { ativo: true })
  const aoMesmoTempo = await Promise.allSettled([criar({ nome: 'Canil' }), criar({ nome: 'Canil' })])
  // Either of the two may win, so the statuses are sorted before comparing.
  expect(aoMesmoTempo.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
})

test('duas mudanças ao mesmo tempo ficam as duas; nada se apaga, e o RH não mexe', async () => {
  await Promise.all([gravarPlano([NOVA]), gravarPlano([{ id: 'des-juridico', arquivada: true }])])
  const dp = await servidor.banco.ler<{ categoriasFinanceiras: { nome: string }[] }>(
    `orgs/${lerOrgIdAtual()}/config/dp`,
  )
  // Factory categories come before the company's own, so the order doesn't depend on which write
  // finished first.
  expect(dp!.categoriasFinanceiras.map(({ nome }) => nome)).toEqual(['Jurídico', 'Canil'])
  await expect(setItem('config', 'dp', { categoriasFinanceiras: [] })).rejects.toMatchObject(NEGADO)
  await expect(deleteItem('centros_custo', await addItem('centros_custo', { nome: 'Sede' }))).rejects.toMatchObject(
    NEGADO,
  )
  await entrarNoTeste(servidor, 'RH')
  await expect(gravarPlano([{ ...NOVA, nome: 'Cães' }])).rejects.toMatchObject(NEGADO)
})
