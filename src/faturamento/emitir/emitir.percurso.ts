import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Fatura } from '../tipos'

// Em janeiro de 2027, quando as retenções mudam, quase nada do mês entra no lote sem conferência.
percurso.use({ agora: '2026-11-30 18:00' })

percurso(
  'dois navegadores emitem o mesmo mês ao mesmo tempo: uma fatura por linha, sem número repetido nem pulado',
  async ({ abrir, servidor, irPara }) => {
    const lerFaturas = async () => (await servidor.meios.banco.buscar(`${RAIZ}/faturas`)) as Fatura[]
    // Novembro acabou, e dele só saiu a do contrato que se emite sozinho.
    await irPara('2026-12-01 09:00')
    const botoes = await Promise.all(
      ['financeiro', 'admin'].map(async quem => {
        const pagina = await abrir(quem, '/app/faturamento-a-faturar')
        await pagina.getByRole('button', { name: 'Emitir o mês' }).click()
        await pagina.getByRole('button', { name: 'Continuar' }).click()
        await pagina.getByRole('button', { name: 'Continuar' }).click()
        return pagina.getByRole('button', { name: /^Emitir \d+ faturas$/ })
      }),
    )
    for (const botao of botoes) await expect(botao).toBeEnabled()
    const antes = new Set((await lerFaturas()).filter(({ numero }) => numero).map(({ id }) => id))
    const quantas = Number((await botoes[0]!.innerText()).replace(/\D/g, ''))
    // Quem clica espera o botão assentar, e nesse meio-tempo o outro já teria emitido.
    const alvos = await Promise.all(botoes.map(botao => botao.elementHandle()))
    await Promise.all(alvos.map(alvo => alvo!.evaluate((botao: HTMLElement) => botao.click())))
    for (const botao of botoes) await expect(botao.page().getByText(`de ${quantas} sem problema`)).toBeVisible()

    const numeradas = (await lerFaturas()).filter(({ numero }) => numero)
    const novas = numeradas.filter(({ id }) => !antes.has(id))
    expect([novas.length, new Set(novas.map(({ contratoId }) => contratoId)).size]).toEqual([quantas, quantas])
    for (const daEmpresa of agruparPor(numeradas, ({ empresaId }) => empresaId).values())
      expect(daEmpresa.map(({ numero }) => Number(numero)).sort((a, b) => a - b)).toEqual(
        daEmpresa.map((_, i) => i + 1),
      )

    // Do resultado abre-se cada uma, pronta para ir ao cliente.
    const [resultado] = botoes.map(botao => botao.page())
    await resultado!
      .getByRole('link', { name: /^Abrir a fatura nº \d+$/ })
      .first()
      .click()
    const gaveta = resultado!.getByRole('dialog', { name: /^Fatura nº/ })
    await expect(gaveta.getByRole('button', { name: 'Mandar ao cliente' })).toBeVisible()
  },
)
