/*
 * Walks through a dismissal in the browser, with HR and the administrator on separate pages of the
 * same server. The steps lean on one another: the case is blocked, released, printed, confirmed,
 * undone, confirmed again and then paid. The screen is checked for what people are told, and the
 * database for what really changed.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { ligadas } from '@/convencoes/regua/paraTestes'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'

// The expected dates hang on this fixed clock: the leave, the guarantee and the due date are all
// set around it.
percurso.use({ agora: '2026-11-30 18:00' })

const PESSOA = 'pessoa-084'
const SAIDA = `/app/funcionarios?ficha=${PESSOA}&aba=rescisao`

/**
 * Waits for the net amount, so whoever calls it acts on a settlement already on screen.
 */
async function abrirOAcerto(pagina: Page) {
  await pagina.getByRole('button', { name: 'Abrir o acerto de contas' }).click()
  const acerto = pagina.getByRole('dialog', { name: 'Acerto de contas' })
  await expect(acerto.getByText('Líquido a receber')).toBeVisible()
  return acerto
}

percurso(
  'o RH dispensa quem a convenção protege, com a liberação do Admin; desfaz; e, pago, não desfaz mais',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const dela = <T>(colecao: string) =>
      banco.buscar<T>(`${RAIZ}/${colecao}`, { filtros: [['funcionarioId', '==', PESSOA]] })
    // Three answers in a fixed order: the status on the record, whether an allocation is still
    // active, and whether a biometric registration is. The comparisons below go by position.
    const situacao = async () => [
      (await banco.ler<{ status: string }>(`${RAIZ}/funcionarios/${PESSOA}`))?.status,
      (await dela<{ status: string }>('escalas')).some(({ status }) => status === 'Ativo'),
      (await dela<{ ativo: boolean }>('biometria')).some(({ ativo }) => ativo),
    ]
    const pendentes = async () =>
      (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(
        ({ id, status }) => id.includes(PESSOA) && status === 'Pendente',
      )
    // Three days after 2026-11-30 is 2026-12-03, the due date expected further down.
    const diasDePagamento = { [VIGILANCIA]: [{ aPartirDe: '2026-01', rescisao: { diasDepois: 3 } }] }
    await banco.atualizar(`${RAIZ}/config/dp`, { ...ligadas('soma'), diasDePagamento })
    await banco.mesclar(`${RAIZ}/biometria/${PESSOA}`, { funcionarioId: PESSOA, ativo: true })
    // The leave ends on 20/11/2026, and the guarantee shown on screen runs to 19/01/2027, 60 days
    // later: 10 in November, 31 in December and 19 in January.
    const afastamento = { motivo: 'inss-doenca', inicio: '2026-11-01', fim: '2026-11-20', fimBusca: '2026-11-20' }
    await banco.gravar(`${RAIZ}/escalas_zeradas/doenca`, { funcionarioId: PESSOA, ...afastamento })

    const rh = await abrir('rh', SAIDA)
    const admin = await abrir('admin', SAIDA)
    const acerto = await abrirOAcerto(rh)
    const confirmar = acerto.getByRole('button', { name: 'Confirmar o desligamento' })
    await expect(acerto.getByText('do sistema pode liberar este caso')).toBeVisible()
    // Clicked while still blocked, to see that the reason appears.
    await confirmar.click()
    await expect(rh.getByText('A convenção coletiva garante o emprego desta pessoa até 19/01/2027')).toBeVisible()

    const doAdmin = await abrirOAcerto(admin)
    await doAdmin.getByRole('button', { name: 'Sou o administrador: liberar este caso' }).click()
    await doAdmin.getByLabel('Por que liberar este caso?').fill('Decidido com o jurídico')
    await doAdmin.getByRole('button', { name: 'Liberar este caso', exact: true }).click()
    // The release was given on the other page; HR sees it here without reloading.
    await expect(acerto.getByText('liberado pelo administrador')).toBeVisible()

    // The wait for the popup starts together with the click; started afterwards, it could miss a
    // window that opened at once.
    const [papel] = await Promise.all([
      rh.waitForEvent('popup'),
      acerto.getByRole('button', { name: 'Imprimir o termo' }).click(),
    ])
    // Two copies, so the net amount appears twice.
    await expect(papel.getByText('Líquido a receber')).toHaveCount(2)
    const impresso = await papel
      .getByRole('row', { name: /^Líquido a receber/ })
      .first()
      .innerText()
    await papel.close()

    async function confirmarODesligamento() {
      await confirmar.click()
      // Page and dialog have a button with the same name, so the second click is sought inside the
      // dialog.
      await rh
        .getByRole('dialog', { name: 'Confirmar o desligamento' })
        .getByRole('button', { name: 'Confirmar o desligamento' })
        .click()
      await expect(acerto.getByText('Conta pendente no Contas a Pagar')).toBeVisible()
    }
    await confirmarODesligamento()
    // Polls, because the writes may land after the screen has changed.
    await expect.poll(situacao).toEqual(['Desligado', false, false])
    expect((await pendentes()).map(({ dataVencimento }) => dataVencimento)).toEqual(['2026-12-03', '2026-12-03'])
    // The settlement leaves two pending bills, and it is their sum that must equal the net printed
    // on paper.
    const liquido = (await pendentes()).reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
    // Formatted money may carry a non-breaking space; both sides are brought to plain spaces
    // before comparing.
    expect(impresso.replace(/\s/g, ' ')).toContain(formatarCentavos(liquido).replace(/\s/g, ' '))
    // The open dialog hides the page behind it from role queries. Without `includeHidden` the
    // count would be zero even if the button were there.
    await expect(rh.getByRole('button', { name: 'Reabrir a ficha', includeHidden: true })).toHaveCount(0)

    const desfazer = acerto.getByRole('button', { name: 'Desfazer a confirmação' })
    await desfazer.click()
    await rh.getByRole('textbox', { name: 'Motivo' }).fill('O cliente pediu que ele ficasse')
    await rh.getByRole('button', { name: 'Desfazer', exact: true }).click()
    await expect(rh.getByText('Confirmação desfeita.')).toBeVisible()
    // Undoing must bring back the status, the allocation and the biometrics, and leave no pending
    // bill.
    await expect.poll(async () => [await situacao(), await pendentes()]).toEqual([['Ativo', true, true], []])

    await confirmarODesligamento()
    // One paid bill of the two is enough to lock the undo.
    await banco.atualizar(`${RAIZ}/despesas/${(await pendentes())[0]!.id}`, {
      status: 'Pago',
      dataPagamento: '2026-11-30',
    })
    await expect(acerto.getByText('O dinheiro já saiu')).toBeVisible()
    await expect(desfazer).toBeDisabled()
  },
)
