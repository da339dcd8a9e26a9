import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { normalizarConfigDosPedidos } from '@/portal/pedidos/configuracao'
import { criarPedido, gravarPedido } from '@/portal/pedidos/servidor/naMesa'
import { abrirCasa, anaNaPortaria } from './paraTestes'

const SEM_BATIDAS = '2026-11-18'
const SEM_SAIDA = '2026-11-25'
const COMPLETO = '2026-11-10'

test('a quem pediu pelo portal a batida que faltou, e a quem a disse no balcão, a folha paga o mesmo', async () => {
  const casa = await abrirCasa('2026-10-01')
  const { banco, raiz, gravar, em } = casa
  const { empresaId } = await anaNaPortaria(casa, '2026-10-01')
  const { id: _, ...ana } = (await banco.ler<Funcionario>(`${raiz}/funcionarios/ana`))!
  await gravar('funcionarios/bia', { ...ana, nome: 'Bia Reis', cpf: '111.444.777-35' })
  await gravar('escalas/bia', { ...(await banco.ler(`${raiz}/escalas/ana`)), funcionarioId: 'bia' })
  const dias = datasDoPeriodo('2026-11-01', '2026-11-30').filter(dia => new Date(dia).getUTCDay() % 6)
  for (const quem of ['ana', 'bia']) {
    await casa.baterPonto(
      quem,
      dias.filter(dia => dia !== SEM_BATIDAS && dia !== SEM_SAIDA),
    )
    await casa.baterPonto(quem, [SEM_SAIDA], 'E08:00')
  }

  em('2026-11-26')
  await casa.baterPonto('bia', [SEM_BATIDAS, SEM_SAIDA])
  const pedir = (dia: string) =>
    banco.transacao(async t =>
      criarPedido(t, {
        ...{ ambiente: AMBIENTE_DE_TESTE, tipo: 'ponto_esquecido', anexos: [], quem: { lado: 'pessoa' } },
        ficha: (await t.ler<Funcionario>(`${raiz}/funcionarios/ana`))!,
        dados: { dia, horarios: '08:00, 17:00' },
        config: normalizarConfigDosPedidos(null),
      }),
    )
  const pedidos = [await pedir(SEM_BATIDAS), await pedir(SEM_SAIDA), await pedir(COMPLETO)]

  em('2026-12-02')
  const fechar = () => casa.fecharFolha('2026-11', empresaId, '2026-12-04')
  await expect(fechar()).rejects.toMatchObject({
    details: {
      ressalvas: expect.arrayContaining([
        expect.objectContaining({
          chave: 'batida-pedida:1',
          texto: expect.stringContaining(`${ana.nome} (18/11, 25/11)`),
        }),
      ]),
    },
  })
  await casa.baterPonto('ana', [SEM_BATIDAS, SEM_SAIDA])
  const liquidos = (await casa.folha('2026-11', empresaId)).pessoas.map(({ r }) => r.liquido)
  expect(liquidos).toEqual([liquidos[0], liquidos[0]])
  await banco.transacao(async t => {
    for (const pedido of pedidos) gravarPedido(t, AMBIENTE_DE_TESTE, { ...pedido, estado: 'resolvido', aberto: false })
  })
  await expect(fechar()).resolves.toBeTruthy()
})
