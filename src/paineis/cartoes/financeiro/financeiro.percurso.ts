import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { colecaoPorCaminho, consulta, lerConsulta } from '@nuvem/cliente/banco'
import { expect, type Locator } from '@playwright/test'
import type { PecaDoPainel } from '../../quadro/tipos'

percurso.use({ agora: '2026-11-30 18:00' })

const EM_REAIS = /[-−]?\s?R\$\s?[\d.]+,\d\d/
const valorEm = async (lugar: Locator): Promise<string> => EM_REAIS.exec((await lugar.textContent()) ?? '')?.[0] ?? ''

percurso(
  'a cobrança, o caixa e a margem do painel são os das telas que eles abrem, e só de quem cuida do dinheiro',
  async ({ abrir, servidor, nuvemDe }) => {
    const CARTOES = ['quem-cobrar', 'saldo-em-caixa', 'margem-por-cliente']
    const geral: PecaDoPainel[] = CARTOES.map(id => ({ id, largura: 'metade', altura: 'auto', secao: 'Dinheiro' }))
    await servidor.casa.banco.gravar(`${RAIZ}/config/painel`, { arranjo: { geral, papeis: {} } })
    const pagina = await abrir('financeiro', '/app/dashboard')
    const cartao = (id: string) => pagina.locator(`[data-bloco="${id}"]`)
    const cliente = cartao('margem-por-cliente').locator('li').first()
    await expect(cliente).toContainText('R$')
    await expect(cartao('quem-cobrar')).toContainText('R$')
    await expect(cartao('saldo-em-caixa')).toContainText('R$')
    const aCobrar = await valorEm(cartao('quem-cobrar'))
    const emCaixa = await valorEm(cartao('saldo-em-caixa'))
    const margem = await valorEm(cliente)
    const nome = (await cliente.locator('[title]').getAttribute('title'))!

    await navegar(pagina, '/app/faturas?situacoes=vencida')
    const indicador = (rotulo: string) => pagina.getByText(rotulo, { exact: true }).locator('xpath=../..')
    await expect(indicador('Saldo em aberto')).toContainText(aCobrar)
    await navegar(pagina, '/app/contas-bancarias')
    await expect(indicador('No fluxo de caixa')).toContainText(emCaixa)
    await pagina.goBack()
    await pagina.goBack()
    await cartao('margem-por-cliente').getByRole('link').click()
    await expect(pagina.getByRole('row', { name: nome }).filter({ hasText: '%' }).first()).toContainText(margem)

    const { banco } = await nuvemDe('operacional')
    for (const colecao of ['faturas', 'contas_financeiras', 'despesas', 'planilhas_custo'])
      await expect(lerConsulta(consulta(colecaoPorCaminho(banco, `${RAIZ}/${colecao}`)))).rejects.toMatchObject({
        code: 'permission-denied',
      })
    const admin = await abrir('admin', '/app/painel-inicial')
    await admin.getByRole('radio', { name: 'Operacional' }).click()
    await expect(admin.getByText('Os dados deste cartão são só de Admin e Financeiro.').first()).toBeAttached()
  },
)
