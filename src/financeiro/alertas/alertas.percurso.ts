/*
 * Walks through the reminder and the late-statement strip in the browser with several roles open
 * at once, then checks that a person limited to one company exports just the permitted records.
 * Both tests plant the same long-overdue account directly in the database before opening pages.
 * The steps of the first one depend on each other: the reminder is switched on, postponed, and
 * then met again after the clock moves.
 */
import { readFileSync } from 'node:fs'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { expect, type Page } from '@playwright/test'
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'

// A Monday at 18:00 falls on a default weekday and after the default 09:00, so the reminder is due
// as soon as it is switched on.
percurso.use({ agora: '2026-11-30 18:00' })

const faixa = (pagina: Page) => pagina.getByRole('complementary', { name: 'Extratos por conferir' })
const ESQUECIDA = { apelido: 'Esquecida', empresaId: VIGILANCIA, conciliadoAte: '2019-01-31', conciliadoPor: 'Rui' }

percurso(
  'a conta atrasada aparece ao Admin e a quem recebe o lembrete, e não ao RH',
  async ({ abrir, servidor, nuvemDe, irPara }) => {
    await servidor.meios.banco.gravar(`${RAIZ}/contas_financeiras/esquecida`, ESQUECIDA)
    const admin = await abrir('admin', '/app/alertas-financeiro')
    await expect(faixa(admin)).toContainText(/Extrato atrasado Esquecida: .*31\/01\/2019.*Última conferência: Rui\./)
    const rh = await abrir('rh', '/app/funcionarios')
    const financeiro = await abrir('financeiro', '/app/alertas-financeiro')

    await financeiro.getByText('Lembrete ligado').click()
    await financeiro.getByRole('button', { name: 'Salvar', exact: true }).click()
    const lembrete = financeiro.getByRole('dialog', { name: 'Conciliação bancária do dia' })
    await lembrete.getByRole('button', { name: 'Lembrar em 30 min' }).click()
    await expect(admin.getByLabel('Lembrete ligado')).toBeChecked()
    // The alert is on for the admin as well, but the default mode picks the Financeiro role, so no
    // dialog opens here.
    await expect(admin.getByRole('dialog')).toHaveCount(0)

    await financeiro.reload()
    await expect(faixa(financeiro)).toBeVisible()
    await expect(lembrete).toHaveCount(0)
    // Forty minutes later the 30-minute postponement has run out, and the reload brings the dialog
    // back.
    await irPara('2026-11-30 18:40')
    await financeiro.reload()
    await lembrete.getByRole('button', { name: 'Fazer a conciliação agora' }).click()
    await expect(financeiro).toHaveURL(/\/app\/conciliacao/)
    await expect(faixa(financeiro).getByRole('link')).toHaveCount(0)

    // Waits for the page heading first; on a page not yet drawn, a count of zero would prove
    // nothing.
    await expect(rh.getByRole('main').getByRole('heading').first()).toBeVisible()
    await expect(faixa(rh)).toHaveCount(0)
    const { banco } = await nuvemDe('rh')
    const semTela = documentoPorCaminho(banco, `${RAIZ}/config/alertasFinanceiro`)
    // Writes straight to the database as RH, so the refusal comes from the access rules and not
    // from a hidden button.
    await expect(atualizarDocumento(semTela, { conciliacao: {} })).rejects.toMatchObject({ code: 'permission-denied' })
  },
)

percurso('quem é limitado a uma empresa não recebe os números da outra', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  await banco.gravar(`${RAIZ}/contas_financeiras/esquecida`, ESQUECIDA)
  for (const { id } of await banco.buscar(`${RAIZ}/usuarios`, { filtros: [['role', '==', 'Financeiro']] }))
    await banco.atualizar(`${RAIZ}/usuarios/${id}`, { 'permissoes.empresasPermitidas': [SERVICOS] })
  const pagina = await abrir('financeiro', '/app/relatorios')

  for (const [nome, colecao] of Object.entries({ Faturamento: 'faturas', Despesas: 'despesas' })) {
    // Starts listening before the click, or a quick download could be missed.
    const baixado = pagina.waitForEvent('download')
    await pagina.getByRole('button', { name: `Exportar ${nome}` }).click()
    // Takes the first quoted field after each line break, which is the id; the header has no break
    // before it and is left out.
    const ids = new Set(readFileSync(await (await baixado).path(), 'utf8').match(/(?<=\n")[^"]+/g))
    const todos = await banco.buscar<{ empresaId?: string; exclusao?: object }>(`${RAIZ}/${colecao}`)
    const dela = todos.filter(({ empresaId, exclusao }) => empresaId !== VIGILANCIA && !exclusao)
    expect(ids).toEqual(new Set(dela.map(({ id }) => id)))
    // Demands that more than ten records be held back, so the comparison above cannot pass on data
    // with nothing to hide.
    expect(dela.length).toBeLessThan(todos.length - 10)
  }
  await expect(pagina.getByText('Esquecida')).toHaveCount(0)
})
