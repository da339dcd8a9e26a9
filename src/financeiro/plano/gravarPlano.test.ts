import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { addItem, deleteItem, setItem } from '@/data/gravacao/itens'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { gravarPlano } from './gravarPlano'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const NEGADO = { code: 'permission-denied' }
const NOVA = { id: 'cat-1', nome: 'Canil', grupo: 'custo-operacional' } as const

test('duas mudanças ao mesmo tempo ficam as duas; nada se apaga, e o RH não mexe', async () => {
  await Promise.all([gravarPlano([NOVA]), gravarPlano([{ id: 'des-juridico', arquivada: true }])])
  const dp = await servidor.banco.ler<{ categoriasFinanceiras: { nome: string }[] }>(
    `orgs/${lerOrgIdAtual()}/config/dp`,
  )
  expect(dp!.categoriasFinanceiras.map(({ nome }) => nome)).toEqual(['Jurídico', 'Canil'])
  await expect(setItem('config', 'dp', { categoriasFinanceiras: [] })).rejects.toMatchObject(NEGADO)
  await expect(deleteItem('centros_custo', await addItem('centros_custo', { nome: 'Sede' }))).rejects.toMatchObject(
    NEGADO,
  )
  await entrarNoTeste(servidor, 'RH')
  await expect(gravarPlano([{ ...NOVA, nome: 'Cães' }])).rejects.toMatchObject(NEGADO)
})
