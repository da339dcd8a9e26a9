// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { mesAnterior, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Fatura } from '../tipos'
import { criarAuditor } from './auditoriaDoFaturamento'
import { normalizarAuditoria } from './configDaAuditoria'
import { emitirAsPrevistas } from './emitirAsPrevistas'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const guardar = (caminho: string, dados: object) => servidor.banco.gravar(`${RAIZ}/${caminho}`, dados)
const MES = mesAnterior(hoje().slice(0, 7))

test('as previstas só perguntam o que a lista do mês mostraria, e a que nasceria vencida sai com outro vencimento', async () => {
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  await guardar('clientes/c', { nome: 'Aurora' })
  await guardar('empresas/e', { nome: 'Atalaia' })
  await guardar('empresas/fechou', { nome: 'Sentinela', ativo: false })
  const donos = { clienteId: 'c', status: 'Ativo', vigenciaInicio: '2024-01-01', valorMensalCentavos: 1000_00 }
  const previstas: Fatura[] = []
  for (const [id, empresaId, dataVencimento] of [
    ['emDia', 'e', somarDias(hoje(), 5)],
    ['vencida', 'e', somarDias(hoje(), -5)],
    ['daFechada', 'fechou', somarDias(hoje(), 5)],
  ] as const) {
    await guardar(`contratos/${id}`, { ...donos, empresaId })
    const fatura = { contratoId: id, clienteId: 'c', competencia: MES, dataVencimento, valorCentavos: 1000_00 }
    previstas.push({ ...fatura, id, status: 'Prevista' })
    await guardar(`faturas/${id}`, { ...fatura, status: 'Prevista' })
  }
  await entrarNoTeste(servidor, 'Financeiro')
  const auditor = criarAuditor({
    contratos: [],
    faturas: [],
    medicoes: [],
    config: normalizarAuditoria({ ligada: false }),
  })
  const emitir = (faturas: readonly Fatura[]) =>
    emitirAsPrevistas(faturas, { cfgFat: null, auditor, nomeDoCliente: () => 'Aurora' })
  const lida = (id: string) => servidor.banco.ler<Fatura>(`${RAIZ}/faturas/${id}`)

  expect(await emitir(previstas.slice(0, 1))).toMatchObject([{ ok: true }])

  const desistida = emitir(previstas.slice(1))
  fireEvent.click(await screen.findByRole('button', { name: 'Cancelar' }))
  expect([await desistida, (await lida('vencida'))?.status]).toEqual([null, 'Prevista'])
  // A seguinte pergunta o mesmo: com esta ainda na tela, respondia-se à que já não conta.
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())

  const emitidas = emitir(previstas.slice(1))
  await screen.findByText(/^Sentinela já estava desativada neste mês/)
  fireEvent.click(screen.getByRole('checkbox', { name: /Dar outro vencimento/ }))
  fireEvent.click(screen.getByRole('button', { name: 'Emitir' }))
  expect(await emitidas).toMatchObject([
    { ok: true },
    { ok: true, texto: expect.stringContaining('já estava desativada') },
  ])
  expect((await lida('vencida'))!.dataVencimento! > hoje()).toBe(true)
  expect((await lida('daFechada'))!.dataVencimento).toBe(previstas[2]!.dataVencimento)
})
