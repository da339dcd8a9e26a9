/*
 * Checks that a month split between posts, states or companies discounts each day by the agreement
 * in force on it, while the meal card itself stays settled. The setup gives three people the same
 * fifteen shifts and changes only where, or for whom, they worked. Each case then compares the
 * payroll discount with the benefit account of the same month.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { calcularPessoaDaPrevia } from '@/folha/calculo/pessoaDaPrevia'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { convencaoComDesconto, empresaDeEnsaio } from './paraTestes'

/* Quinze plantões de R$ 40,00. No Rio desconta-se 5% da refeição, e em São Paulo, 20%. */

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const gravar = (caminho: string, dados: object) => servidor.banco.mesclar(`${RAIZ}/${caminho}`, dados)
const paginas = { rh: await abrirPagina(servidor, 'RH'), financeiro: await abrirPagina(servidor, 'Financeiro') }
afterAll(() => Promise.all(Object.values(paginas).map(pagina => pagina.fechar())))
const alfa = await empresaDeEnsaio(servidor.banco, AMBIENTE_DE_TESTE, '2026-06', paginas)

/**
 * Same state as the 5% agreement but tied to another company, so Caio's two halves differ by
 * employer and not by place.
 */
const daOutraEmpresa = { ...convencaoComDesconto('RJ', 20), id: 'act', instrumento: 'ACT', empresaIds: ['outra'] }
await gravar('config/dp', {
  politicasBeneficio: [convencaoComDesconto('RJ', 5), convencaoComDesconto('SP', 20), daOutraEmpresa],
})
await gravar('postos/santos', { nome: 'Cais', uf: 'SP', municipio: 'Santos' })
// Has no state or city on purpose, so the post alone cannot point to an agreement.
await gravar('postos/sem-cidade', { nome: 'Galpão' })
await alfa.admitir('ana', '52998224725')
await alfa.admitir('bia', '11144477735')
await alfa.admitir('caio', '39053344705', {
  empresasAnteriores: [{ transferenciaId: 't', empresaId: 'outra', ate: '2026-05', ultimoDia: '2026-06-15' }],
})
await alfa.comprar('2026-06', 'VR')

/**
 * The usual month of punches is created first, then the entry and exit of the given days are moved
 * to another post. The days must be ones already worked, because only the post is written here.
 */
async function trabalhar(funcionarioId: string, postoId: string, diasNele: number[]) {
  await alfa.trabalhar(funcionarioId, {})
  for (const dia of diasNele)
    for (const hora of [10, 22]) await gravar(`pontos/${funcionarioId}-${dia}-${hora}`, { postoId })
}
await trabalhar('ana', 'sem-cidade', [9, 11, 13])
await trabalhar('bia', 'santos', [17, 19, 21, 23, 25, 27, 29])
await alfa.trabalhar('caio', {})
// One schedule ends on the 16th and the other starts that day with the same cycle base. The odd
// days continue without a gap, and Bia keeps fifteen shifts: eight up to the 15th and seven from
// the 17th.
await gravar('escalas/bia', { status: 'Inativo', alteracaoDaEscala: { encerradaEm: '2026-06-16' } })
await gravar('escalas/bia-2', {
  ...{ funcionarioId: 'bia', postoId: 'santos', status: 'Ativo', noPostoDesde: '2026-06-16' },
  ...{ tipoJornada: '12x36', diaBase: '2026-06-01', horaEntrada: '07:00', horaSaida: '19:00' },
})
await servidor.gatilhos.esperar()

// At 2.00 a day in Rio and 8.00 in São Paulo, Ana pays 15 × 2.00 = 30.00, Bia 16.00 + 56.00 =
// 72.00, and Caio, the other way round, 64.00 + 14.00 = 78.00.
test.each([
  ['cobriu três dias num posto que não diz a cidade', 'ana', 30_00],
  ['no dia 16 passou do Rio a São Paulo', 'bia', 8 * 2_00 + 7 * 8_00],
  ['no dia 16 veio de uma empresa com outro acordo', 'caio', 8 * 8_00 + 7 * 2_00],
])('quem %s tem a refeição inteira, paga a parte de cada dia, e o cartão nada tem a acertar', async (_, id, parte) => {
  const mes = await lerMesDaFolha(servidor.banco, AMBIENTE_DE_TESTE, {
    ...{ competencia: '2026-06', empresaId: null, hoje: '2026-07-01' },
  })
  expect(calcularPessoaDaPrevia(mes, mes.quadro.get(id)!).r.descontoVR).toBe(parte)

  const pedido = { competencia: '2026-06', empresaId: alfa.empresaId, gravar: true }
  const apurar = noServidor<typeof import('./beneficioApurar.funcao')>('beneficioApurar', paginas.rh)
  const conta = (await apurar(pedido)).pessoas.find(({ funcionarioId }) => funcionarioId === id)!.contas.VR!
  // Fifteen meals of 40.00 were bought and fifteen were due, so changing agreement alters the
  // employee's share but leaves no difference, and no discount to correct.
  expect(conta).toMatchObject({ realizadoCentavos: 600_00, diferencaCentavos: 0 })
  expect(conta.descontoDiferencaCentavos).toBeUndefined()
})
