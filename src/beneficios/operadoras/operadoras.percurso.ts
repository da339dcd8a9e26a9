/*
 * Drives the operator parameters through a real browser and the test server. The first journey
 * follows a link to a missing field, fills it in, marks the test order as accepted and then undoes
 * it, while someone else changes the same company. The second removes a permission and checks both
 * sides of it: what the screen lets the person do and what the server accepts from a direct write.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { expect } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { linkParaOsParametros } from './destinoEmParametros'

const ACEITOU = 'VR Benefícios aceitou o primeiro pedido'
/**
 * Built by the application's own function, so the journey also proves that its link opens the
 * right field. The demonstration leaves this company without that code.
 */
const LINK = linkParaOsParametros({ empresaId: SERVICOS, operadora: 'vr', aba: 'essencial', campo: 'vrLocalEntrega' })

percurso(
  'o Financeiro segue o link até o campo que falta, marca e desmarca o pedido-teste',
  async ({ abrir, servidor }) => {
    const pagina = await abrir('financeiro', LINK)
    const cartao = pagina.getByRole('button', { name: /^VR Benefícios/ })
    const campo = pagina.getByRole('textbox', { name: 'Código do local de entrega' })
    // Used to read the switch's state; the clicks further down go to its visible text.
    const teste = pagina.getByRole('switch', { name: ACEITOU })
    // Waiting for "Não salvo" first makes sure the edit has reached the form before the click. The
    // reload at the end makes the later checks read what was stored, not what the page still had
    // in memory.
    async function salvarERecarregar() {
      await expect(cartao).toContainText('Não salvo')
      await pagina.getByRole('button', { name: 'Salvar', exact: true }).click()
      await expect(pagina.getByText('Parâmetros salvos.')).toBeVisible()
      await pagina.reload()
    }

    // Arriving by the link must focus the field and bring it into view, with no click from the
    // person.
    await expect(campo).toBeFocused()
    await expect(campo).toBeInViewport()
    await expect(cartao).toContainText('Falta: Código do local de entrega')
    const ajuda = pagina.getByRole('button', { name: 'Ajuda: Código do local de entrega' })
    await ajuda.click()
    await expect(pagina.getByRole('dialog')).toContainText('No arquivo: registro 30')
    await pagina.keyboard.press('Escape')
    // Closing the help with the keyboard has to return the focus to the button that opened it.
    await expect(ajuda).toBeFocused()
    await campo.fill('MATRIZ')
    // The gap disappears from the card while typing, before anything is saved.
    await expect(cartao).toContainText('Falta o pedido-teste')
    // Um colega grava noutro campo da mesma empresa enquanto isso.
    await servidor.meios.banco.atualizar(`${RAIZ}/config/dp`, {
      [`operadorasPorEmpresa.${SERVICOS}.vrDiaCredito`]: '7',
    })
    await pagina.getByRole('radio', { name: 'Homologação' }).click()
    await pagina.getByText(ACEITOU).click()
    // This choice is what the "Última mudança" line repeats in brackets after the save.
    await pagina.getByRole('radio', { name: 'Já no pedido do mês' }).check()
    await salvarERecarregar()
    await expect(cartao).toContainText('teste aceito em')
    await expect(pagina.getByText(/^Marcado em .* por Otávio Leal\.$/)).toBeVisible()
    await expect(pagina.getByText(/^Última mudança: Otávio Leal em .* \(já no pedido do mês\)\.$/)).toBeVisible()

    // The same text toggles the switch back, now starting from the saved state.
    await pagina.getByText(ACEITOU).click()
    await salvarERecarregar()
    await expect(cartao).toContainText('Falta o pedido-teste')
    await expect(teste).not.toBeChecked()
    // Read from the database because the screen would not show how the data were stored. The
    // colleague's `7` must survive two saves from a page opened before it was written, and the
    // undone mark must be an explicit null.
    const { operadorasPorEmpresa } = (await servidor.meios.banco.ler<ParametrosDoDp>(`${RAIZ}/config/dp`))!
    expect(operadorasPorEmpresa?.[SERVICOS]).toMatchObject({
      vrLocalEntrega: 'MATRIZ',
      vrDiaCredito: '7',
      homologado: { vr: null },
    })
  },
)

percurso(
  'sem a permissão, a aba só se consulta e o servidor recusa a gravação',
  async ({ abrir, servidor, nuvemDe }) => {
    // Withdrawn before the page opens, so the very first screen already lacks it.
    await servidor.meios.banco.atualizar(`${RAIZ}/grupos/grupo-dp`, { 'permissoes.acoes.dpParametros': false })
    const rh = await abrir('rh', LINK)
    await expect(rh.getByText('Você pode consultar.')).toBeVisible()
    await expect(rh.getByRole('textbox', { name: 'Código do local de entrega' })).toBeDisabled()
    // Counts enabled controls across all sections, so a new field that forgets the permission
    // fails here without being named.
    await expect(rh.locator('main section[id]').locator(':is(input, [role=combobox]):enabled')).toHaveCount(0)
    await expect(rh.getByRole('button', { name: 'Salvar', exact: true })).toHaveCount(0)

    // Writes with this person's own client, bypassing the form: a disabled screen proves nothing
    // about the server's rules.
    const { banco } = await nuvemDe('rh')
    const mudanca = { operadorasPorEmpresa: { [SERVICOS]: { vrLocalEntrega: 'MATRIZ' } } }
    await expect(
      gravarDocumento(documentoPorCaminho(banco, `${RAIZ}/config/dp`), mudanca, { merge: true }),
    ).rejects.toMatchObject({
      code: 'permission-denied',
    })
  },
)
