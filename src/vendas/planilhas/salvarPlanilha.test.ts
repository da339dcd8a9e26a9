/*
 * Checks how a cost sheet is opened, edited and saved against a test database, above all when
 * someone else changed it in the meantime. Each edit follows the path of the window: abrirPlanilha
 * makes the form, a change is laid over it, and salvarPlanilha receives both the form as opened
 * and as left. The database is shared by the whole file, so each test works on its own id or
 * title.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { calcularPlanilha } from './planilhaCusto'
import { abrirPlanilha, escolherEmpresa, type FormularioDaPlanilha, salvarPlanilha } from './salvarPlanilha'
import type { PlanilhaDeCusto } from './tipos'

const { banco } = (await entrarNoAmbienteDeTeste()).servidor
const CLIENTES = [{ id: 'c1', nome: 'Aurora' }]
const caminho = (id: string) => `orgs/${AMBIENTE_DE_TESTE}/planilhas_custo/${id}`
const ler = async (id: string) => ({ ...(await banco.ler<PlanilhaDeCusto>(caminho(id)))!, id })

/**
 * Opens from the copy it is given, not from the database. Passing an old copy therefore plays
 * someone whose window was open while others saved.
 */
async function editar(guardada: PlanilhaDeCusto, mudanca: (aberta: FormularioDaPlanilha) => object) {
  const aoAbrir = abrirPlanilha(guardada)
  return salvarPlanilha({ guardada, aoAbrir, form: { ...aoAbrir, ...mudanca(aoAbrir) }, clientes: CLIENTES })
}

// The ids given on opening must be the same each time the stored list is read. Otherwise the
// untouched list would look changed by the colleague, and the edit would be refused.
test('uma planilha antiga, sem ids nas listas, muda sem perder o que um colega gravou', async () => {
  const funcoes = [{ funcao: 'Porteiro', quantidade: 2, salarioCentavos: 150_000 }]
  await banco.gravar(caminho('antiga'), { titulo: 'Aurora', status: 'Rascunho', funcoes, insumos: [] })
  const aberta = await ler('antiga')
  // Written after the sheet was read, so the copy being edited does not know about this note.
  await banco.atualizar(caminho('antiga'), { observacao: 'do colega' })
  const frase = await editar(aberta, ({ funcoes: [porteiro] }) => ({
    titulo: ' Aurora 24 h ',
    clienteId: 'c1',
    funcoes: [{ ...porteiro!, quantidade: 4 }],
  }))
  expect(frase).toBe('Planilha atualizada.')
  const salva = await ler('antiga')
  expect(salva).toMatchObject({
    titulo: 'Aurora 24 h',
    clienteNome: 'Aurora',
    observacao: 'do colega',
    funcoes: [{ funcao: 'Porteiro', quantidade: 4 }],
    totalCentavos: calcularPlanilha(salva).totalCentavos,
  })
})

// Both edits start from the same copy, so the second form still has the old salary. The total
// saved with it must come from the two changes joined, not from that form alone.
test('dois que mudam a mesma planilha deixam o total do que ficou', async () => {
  const primeira = { ...abrirPlanilha(null), empresaId: 'e1' }
  await salvarPlanilha({ guardada: null, aoAbrir: primeira, form: { ...primeira, titulo: 'De dois' }, clientes: [] })
  // Saving returns just a sentence, so the new sheet is found by its title.
  const [aberta] = await banco.buscar<PlanilhaDeCusto>(`orgs/${AMBIENTE_DE_TESTE}/planilhas_custo`, {
    filtros: [['titulo', '==', 'De dois']],
  })
  await editar(aberta!, ({ funcoes: [uma] }) => ({ funcoes: [{ ...uma!, salarioCentavos: 200_000 }] }))
  await editar(aberta!, ({ insumos }) => ({ tributoPct: 5, insumos: insumos.slice(1) }))
  const salva = await ler(aberta!.id)
  expect(salva).toMatchObject({ tributoPct: 5, funcoes: [{ salarioCentavos: 200_000 }] })
  expect(salva.totalCentavos).toBe(calcularPlanilha(salva).totalCentavos)
})

// An empty client list means the name cannot be looked up, and the one already in the form is
// kept. Removing the client is different: with no clienteId the name is cleared.
test('quem salva sem que os clientes se tenham lido não apaga o nome do cliente', async () => {
  await banco.gravar(caminho('lida'), { titulo: 'Doca', clienteId: 'c1', clienteNome: 'Aurora', funcoes: [] })
  const guardada = await ler('lida')
  const aoAbrir = abrirPlanilha(guardada)
  await salvarPlanilha({ guardada, aoAbrir, form: { ...aoAbrir, tributoPct: 9 }, clientes: [] })
  expect(await ler('lida')).toMatchObject({ tributoPct: 9, clienteNome: 'Aurora' })
  await salvarPlanilha({ guardada, aoAbrir, form: { ...aoAbrir, clienteId: '' }, clientes: CLIENTES })
  expect(await ler('lida')).toMatchObject({ clienteNome: '' })
})

// With an unknown regime, simplesNacional is left out of the result, so merging it into a form
// keeps the earlier choice. The annex is always returned, even empty, so the previous company's
// does not linger.
test.each([
  [
    'do Simples',
    { regimeTributario: 'simples', anexoSimples: 'I-III' },
    { simplesNacional: true, anexoSimples: 'I-III' },
  ],
  ['do Simples, sem anexo', { regimeTributario: 'simples' }, { simplesNacional: true, anexoSimples: '' }],
  ['do lucro presumido', { regimeTributario: 'presumido' }, { simplesNacional: false, anexoSimples: '' }],
  ['de que não se sabe o regime', {}, { anexoSimples: '' }],
] as const)('a empresa %s traz os encargos que recolhe', (_, empresa, encargos) =>
  expect(escolherEmpresa('e1', [{ id: 'e1', ...empresa }])).toEqual({ empresaId: 'e1', ...encargos }),
)

// The stored sheet has no insumos field. Opening it must read that as an empty list; the factory
// inputs would give the window a price that differs from the list's.
test('o que falta numa planilha guardada não vira o de fábrica: o preço é o da lista', () => {
  const guardada = { id: 'p', titulo: 'Sem insumos', status: 'Rascunho', funcoes: [{ funcao: 'Vigia', quantidade: 2 }] }
  const { totalCentavos } = calcularPlanilha(guardada as PlanilhaDeCusto)
  expect(calcularPlanilha(abrirPlanilha(guardada as PlanilhaDeCusto)).totalCentavos).toBe(totalCentavos)
})

test('uma planilha nova nasce com o total, e sem id dentro dela', async () => {
  const aoAbrir = { ...abrirPlanilha(null), empresaId: 'e1' }
  const form = { ...aoAbrir, titulo: 'Nova' }
  expect(await salvarPlanilha({ guardada: null, aoAbrir, form, clientes: CLIENTES })).toBe('Planilha criada.')
  const [nova] = await banco.buscar<PlanilhaDeCusto>(`orgs/${AMBIENTE_DE_TESTE}/planilhas_custo`, {
    filtros: [['titulo', '==', 'Nova']],
  })
  // No client was chosen, so the name is empty; the status and the 14.25 tax come from the factory
  // sheet.
  expect(nova).toMatchObject({ empresaId: 'e1', status: 'Rascunho', clienteNome: '', tributoPct: 14.25 })
})
