import { expect, test, vi } from 'vitest'
import { abrirPapel } from '@/data/papel/abrir'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { imprimirTermoDoLote } from './termo'

vi.mock('@/data/papel/abrir', () => ({ papelNaPropriaTela: () => true, abrirPapel: vi.fn(() => null) }))

const { servidor } = await entrarNoAmbienteDeTeste('RH')

test('o termo dos bens que acabaram de se entregar leva o CPF, que só está na ficha inteira', async () => {
  await servidor.banco.gravar(`orgs/${lerOrgIdAtual()}/funcionarios/ana`, { nome: 'Ana', cpf: '529.982.247-25' })
  const termo = {
    itens: [{ ativo: { id: 'r', patrimonio: 'PAT-1', categoria: 'Rádio HT' }, condicao: 'bom' }],
    pessoaId: 'ana',
    pessoaNome: 'Ana',
    posto: null,
    observacao: null,
    assinatura: null,
    confirmacao: null,
  }
  const pessoas = [{ id: 'ana', matricula: '77', cargo: 'Vigilante' }]
  await imprimirTermoDoLote(termo, { pessoas, marca: { empresa: 'Vigia' } })
  expect(vi.mocked(abrirPapel).mock.calls[0]![0]).toContain('CPF 529.982.247-25')
})
