/*
 * Walks one expense through the whole flow in real browser pages: filled in and sent offline by
 * the supervisor, uploaded after the connection returns, then approved from the finance screen and
 * by a direct server call at the same time. The order of steps matters, since each one prepares
 * the state that the next one checks. At the end a single payable account must exist for it.
 */
import { cortarRede } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { DespesaDeCampo } from './tipos'

percurso(
  'o gasto enviado sem sinal sobe depois e, aprovado por dois ao mesmo tempo, vira uma conta só',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    const supervisor = await abrir('operacoes', '/app/despesa-campo', {
      ...ABRE_SEM_REDE,
      ...CELULAR,
      permissions: ['geolocation'],
      geolocation: { latitude: -22.9, longitude: -43.2 },
    })
    await supervisor.getByLabel('Valor').fill('87,50')
    await supervisor.getByLabel('O que foi comprado').fill('Gasolina da madrugada')
    // A screenshot of the page supplies real PNG bytes, so the picked file can be handled as an
    // image.
    const foto = { name: 'cupom.png', mimeType: 'image/png', buffer: await supervisor.screenshot() }
    // Cut only after the page has loaded and the fields are filled; the photo and the submission
    // then happen offline.
    await cortarRede(supervisor)
    await supervisor.getByLabel('Foto do comprovante').setInputFiles(foto)
    await expect(supervisor.getByAltText('Comprovante 1')).toBeVisible()
    await supervisor.getByRole('button', { name: 'Enviar para o financeiro' }).click()
    await supervisor.getByText('sobe sozinha quando a internet voltar').waitFor()
    // Perdeu o acesso entretanto: o que gastou antes disso chega na mesma.
    const conta = `${RAIZ}/usuarios/${QUEM_ENTRA.operacoes.uid}`
    // Done while the phone is still offline, so the upload can only happen after the access is
    // gone.
    await banco.atualizar(conta, { ativo: false })
    await supervisor.context().setOffline(false)

    const enviados = () =>
      banco.buscar<DespesaDeCampo>(`${RAIZ}/despesas_campo`, { filtros: [['valorCentavos', '==', 87_50]] })
    // Polls because the upload runs in the background; the amount, 8750 cents, identifies the
    // expense.
    await expect.poll(enviados).toHaveLength(1)
    await supervisor.getByText('Conta aguardando liberação').waitFor()
    await banco.atualizar(conta, { ativo: true })
    const { id, data } = (await enviados())[0]!
    // Repeats the name, amount and day of the expense, which is what makes the screen warn of a
    // double reimbursement below.
    const aMao = { fornecedorNome: 'Marcelo Brito', valorCentavos: 87_50, dataCompetencia: data, dataVencimento: data }
    await banco.criar(`${RAIZ}/despesas/a-mao`, { ...aMao, status: 'Pago', dataPagamento: data })
    const financeiro = await abrir('financeiro', `/app/despesas?campo=${id}`)
    await expect(financeiro.getByText(/a Marcelo Brito .* reembolsado duas vezes/)).toBeVisible()
    await expect(financeiro.getByText('Foto 1 de 1 · Marcelo Brito')).toBeVisible()
    const decidir = noServidor<typeof import('./servidor/decidirDespesaDeCampo.funcao')>('decidirDespesaDeCampo', {
      nuvem: await nuvemDe('admin'),
    })
    // Starts listening before the click; afterwards, the request could already have gone by.
    const pedidoDaTela = financeiro.waitForRequest(/decidirDespesaDeCampo/)
    await financeiro.getByRole('button', { name: 'Aprovar o reembolso' }).click()
    // `allSettled` because either call may be turned down once the other has settled the expense;
    // which one wins does not matter.
    await Promise.allSettled([decidir({ id, decisao: 'aprovar', em: data }), (await pedidoDaTela).response()])

    await expect(supervisor.getByText('Aprovada — foi para o Contas a Pagar')).toBeVisible()
    // The filter on the origin leaves out the account typed by hand, and matching against a
    // one-element array also demands that there be exactly one.
    expect(
      await banco.buscar(`${RAIZ}/despesas`, {
        filtros: [
          ['dataCompetencia', '==', data],
          ['origemCampo.despesaCampoId', '==', id],
        ],
      }),
    ).toMatchObject([{ valorCentavos: 87_50, fornecedorNome: 'Marcelo Brito', categoriaId: 'des-veiculos' }])
  },
)
