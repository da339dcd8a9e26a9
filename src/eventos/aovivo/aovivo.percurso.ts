/*
 * Walks through the live dashboard and the finance page with the same dates and demands equal
 * billing and profit on both. It then opens the dashboard as operations, where no money may
 * appear, and checks that the server also refuses that role the collections behind the figures.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { colecaoPorCaminho, consulta, lerConsulta } from '@nuvem/cliente/banco'
import { expect, type Page } from '@playwright/test'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'

const DINHEIRO = /R\$\s[\d.]+,\d\d/

/** O valor que vem logo depois do nome dele. */
async function valorDe(pagina: Page, nome: string): Promise<string> {
  // Among the ancestors that contain "R$", the last in document order is the closest to the name,
  // so the amount read belongs to that card.
  const cartao = pagina.getByText(nome, { exact: true }).locator('xpath=ancestor::*[contains(., "R$")]').last()
  const [valor] = DINHEIRO.exec(await cartao.innerText()) ?? []
  // `\s` also matches a non-breaking space, so both pages yield comparable text.
  return valor!.replace(/\s/g, ' ')
}

percurso(
  'o painel ao vivo e o financeiro dizem o mesmo centavo, e a operação não vê nenhum',
  async ({ abrir, nuvemDe, servidor }) => {
    const hoje = diaNoFuso(servidor.agora())
    // The range ends two days ago, which leaves out last night and tonight.
    const datas = `de=${somarDias(hoje, -20)}&ate=${somarDias(hoje, -2)}`
    const noPeriodo = `/app/eventos-aovivo?vista=periodo&periodo=livre&${datas}`
    const aoVivo = await abrir('financeiro', noPeriodo)
    // `valorDe` reads once without retrying, so the card must be on screen first.
    await expect(aoVivo.getByText('Faturamento', { exact: true })).toBeVisible()
    const receita = await valorDe(aoVivo, 'Faturamento')
    const lucro = await valorDe(aoVivo, 'Lucro')

    const financeiro = await abrir('financeiro', `/app/eventos-financeiro?${datas}`)
    await expect(financeiro.getByText('Receita do período', { exact: true })).toBeVisible()
    expect(await valorDe(financeiro, 'Receita do período')).toBe(receita)
    expect(await valorDe(financeiro, 'Margem')).toBe(lucro)

    const operacao = await abrir('operacoes', noPeriodo)
    // Waits for real content: a page still loading would have no money either, and would pass the
    // next check for nothing.
    await expect(operacao.getByText(/Comparecimento/).first()).toBeVisible()
    expect(await operacao.getByRole('main').innerText()).not.toMatch(DINHEIRO)
    const { banco } = await nuvemDe('operacoes')
    // Hiding figures on screen is not enough; each direct reading must be denied.
    for (const colecao of ['eventos_valores', 'eventos_faturas', 'eventos_remessas', 'eventos_precos'])
      await expect(lerConsulta(consulta(colecaoPorCaminho(banco, `${RAIZ}/${colecao}`)))).rejects.toMatchObject({
        code: 'permission-denied',
      })
  },
)
