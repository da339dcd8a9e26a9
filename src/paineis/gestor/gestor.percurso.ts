/*
 * Walks through a whole charge in the browser: the Admin switches a sector on and runs it, the
 * person charged answers, and a second round closes the charge. A small HTTP server in this
 * process answers in place of the language model and keeps the body of each request, so the test
 * can read what was sent. The app learns its address through the variables, which is why that
 * server must be listening before they are built.
 */
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { percurso as daCasa, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Fatura } from '@/faturamento/tipos'

interface Modelo {
  servico: Server
  pedidos: string[]
  recusa: boolean
}

/** Faz as vezes do modelo de linguagem, neste processo. */
const percurso = daCasa.extend<{ modelo: Modelo }>({
  // biome-ignore lint/correctness/noEmptyPattern: é por este padrão que o executor sabe de que a peça depende
  modelo: async ({}, usar) => {
    const modelo: Modelo = {
      pedidos: [],
      recusa: false,
      servico: createServer(async (pedido, resposta) => {
        modelo.pedidos.push(Buffer.concat(await pedido.toArray()).toString())
        const content = [{ type: 'text', text: '{"resumo":"Comece por quem deve há mais tempo.","porQue":{}}' }]
        // Read at each request, so the test can turn refusal on between two rounds without
        // starting the server again.
        const stop_reason = modelo.recusa ? 'refusal' : 'end_turn'
        resposta.end(JSON.stringify({ content, stop_reason, usage: { input_tokens: 1, output_tokens: 1 } }))
      }),
    }
    // Port 0 asks the system for a free one. address() has no port to give until listening starts,
    // hence the wait.
    await new Promise<void>(pronto => modelo.servico.listen(0, '127.0.0.1', pronto))
    // Returns when the test is over; only then may the server close.
    await usar(modelo)
    modelo.servico.close()
  },
  // Asking for modelo makes Playwright prepare it first.
  variaveis: ({ modelo }, usar) =>
    usar({
      IA_CHAVE: 'segredo-da-ia',
      IA_MODELO: 'm',
      IA_ENDERECO: `http://127.0.0.1:${(modelo.servico.address() as AddressInfo).port}`,
    }),
})
percurso.use({ agora: '2026-11-30 18:00' })

percurso(
  'o Admin liga o Financeiro, quem é cobrado responde pelo sino, e a rodada seguinte fecha a cobrança',
  async ({ abrir, servidor, irPara, modelo }) => {
    const { banco } = servidor.meios
    const admin = await abrir('admin', '/app/gestor-ia?aba=orientacoes')
    await admin.getByLabel('Orientações da casa — Financeiro').fill('Antes de cobrar, fale com 529.982.247-25.')
    await admin.getByRole('radio', { name: 'Setores' }).click()
    await admin.getByText('Ligado', { exact: true }).click()
    await admin.getByRole('button', { name: 'Salvar', exact: true }).click()
    await expect(admin.getByText('Gestor salvo — vale a partir da próxima rodada.')).toBeVisible()
    await admin.getByRole('radio', { name: 'Visão geral' }).click()
    const rodar = admin.getByRole('button', { name: 'Rodar agora: Financeiro' })
    await rodar.click()
    await expect(admin.getByText(/^Gestor Financeiro: .* Relatório escrito com a IA\.$/)).toBeVisible()
    expect(modelo.pedidos).toHaveLength(1)
    const clientes = await banco.buscar<{ nome: string }>(`${RAIZ}/clientes`)
    // The typed document number, the key and the clients' names must not reach the model; a
    // failure lists the ones found.
    const ditos = ['529', 'segredo-da-ia', ...clientes.map(({ nome }) => nome)]
    expect(ditos.filter(dito => modelo.pedidos[0]!.includes(dito))).toEqual([])

    const financeiro = await abrir('financeiro', '/app/gestor-caixa?ver=fechadas')
    await financeiro.getByRole('link', { name: /^Minhas pendências: \d+ abertas?$/ }).click()
    const vencidas = financeiro.locator('[data-cobranca]').filter({ hasText: 'Faturas vencidas' })
    await vencidas.getByRole('button', { name: 'Já tinha resolvido' }).click()
    await expect(financeiro.getByText(/^Anotado\. A cobrança fecha sozinha/)).toBeVisible()

    // Paid straight in the database, so the next round finds no issued invoice left to charge.
    for (const { id, status } of await banco.buscar<Fatura>(`${RAIZ}/faturas`))
      if (status === 'Emitida') await banco.atualizar(`${RAIZ}/faturas/${id}`, { status: 'Paga' })
    modelo.recusa = true
    await irPara('2026-11-30 18:10')
    await rodar.click()
    await expect(admin.getByText(/em lista \(a IA não quis escrever este relatório\)\.$/)).toBeVisible()
    // The locator is evaluated anew at each use: no match among the open ones, then the closed
    // card after the switch below.
    await expect(vencidas).toHaveCount(0)
    await financeiro.getByRole('radio', { name: 'Fechadas' }).click()
    await expect(vencidas).toContainText('Resolvida: o sistema não achou mais a pendência.')
  },
)
