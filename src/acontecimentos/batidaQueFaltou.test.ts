import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { normalizarConfigDosPedidos } from '@/portal/pedidos/configuracao'
import { criarPedido, gravarPedido } from '@/portal/pedidos/servidor/naMesa'
import type { EstadoDoPedidoDoPortal } from '@/portal/pedidos/tipos'
import { abrirCasa, anaNaPortaria } from './paraTestes'

const SEM_BATIDAS = '2026-11-18'
const SEM_SAIDA = '2026-11-25'
const COMPLETO = '2026-11-10'

const pedirBatida =
  ({ banco, raiz }: Awaited<ReturnType<typeof abrirCasa>>) =>
  (quem: string, dia: string, estado: EstadoDoPedidoDoPortal = 'enviado') =>
    banco.transacao(async t =>
      criarPedido(
        t,
        {
          ...{ ambiente: AMBIENTE_DE_TESTE, tipo: 'ponto_esquecido', anexos: [], quem: { lado: 'pessoa' } },
          ficha: (await t.ler<Funcionario>(`${raiz}/funcionarios/${quem}`))!,
          dados: { dia, horarios: '06:00' },
          config: normalizarConfigDosPedidos(null),
        },
        { estado },
      ),
    )

test('a quem pediu pelo portal a batida que faltou, e a quem a disse no balcão, a folha paga o mesmo', async () => {
  const casa = await abrirCasa('2026-10-01')
  const { banco, raiz, gravar, em } = casa
  const pedir = pedirBatida(casa)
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
  const pedidos = [await pedir('ana', SEM_BATIDAS), await pedir('ana', SEM_SAIDA), await pedir('ana', COMPLETO)]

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

test('só se pergunta pelo pedido que ainda muda o que se paga: a saída da noite, pedida no dia seguinte, e a dobra na folga', async () => {
  const casa = await abrirCasa('2026-10-01', undefined, undefined, onTestFinished)
  const { banco, raiz, gravar, em } = casa
  const pedir = pedirBatida(casa)
  const { empresaId } = await anaNaPortaria(casa, '2026-10-01')
  const { id: _, ...ana } = (await banco.ler<Funcionario>(`${raiz}/funcionarios/ana`))!
  const escala = (await banco.ler(`${raiz}/escalas/ana`))!
  const noite = { horaEntrada: '22:00', horaSaida: '06:00', intervaloMin: 0 }
  const dias = datasDoPeriodo('2026-11-01', '2026-11-30').filter(dia => new Date(dia).getUTCDay() % 6)
  await gravar('funcionarios/noe', { ...ana, nome: 'Noé Reis', cpf: '111.444.777-35' })
  await gravar('escalas/noe', { ...escala, ...noite, funcionarioId: 'noe' })
  await casa.baterPonto('ana', dias)
  for (const dia of dias) {
    await casa.baterPonto('noe', [dia], 'E22:00')
    if (dia !== '2026-11-10') await casa.baterPonto('noe', [somarDias(dia, 1)], 'S06:00')
  }

  em('2026-12-02')
  await pedir('noe', '2026-11-11')
  await pedir('ana', '2026-11-21')
  await pedir('ana', '2026-11-22', 'devolvido')
  await pedir('ana', '2026-11-12')
  await expect(casa.fecharFolha('2026-11', empresaId, '2026-12-04')).rejects.toMatchObject({
    details: {
      ressalvas: expect.arrayContaining([
        expect.objectContaining({
          chave: 'batida-pedida:2',
          texto: expect.stringMatching(/: (?=.*Noé Reis \(11\/11\))(?=.*Ana[^(]* \(21\/11\))/),
        }),
      ]),
    },
  })
})
