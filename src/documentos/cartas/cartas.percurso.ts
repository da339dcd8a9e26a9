/*
 * Drives two browser sessions through the life of a letter: both issue at the same moment, one
 * letter is cancelled, and the other is e-mailed to the client as a PDF and looked up in the list.
 * The steps share one database and must run in this order, since the expected numbers 500 and 501
 * depend on the counter being removed at the start.
 */
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Lotacao, Posto } from '@/escalas/tipos'

const preencher = async (pagina: Page) => {
  await pagina.getByRole('button', { name: 'Nova carta' }).click()
  await escolher(pagina, 'Motivo', 'Treinamento')
  await pagina.getByLabel(/^Horário/).fill('07:00 às 19:00')
  // Como vem uma quebra de linha copiada de uma apresentação.
  await pagina.getByRole('textbox', { name: 'Observação', exact: true }).fill('Portão 2,\u000bcom o encarregado')
}
const emitir = (pagina: Page) => pagina.getByRole('button', { name: 'Emitir', exact: true }).click()

percursoComCorreio(
  'duas pessoas emitem cartas ao mesmo tempo; uma se cancela, e a outra chega ao RH do cliente em PDF',
  async ({ abrir, servidor, smtp }) => {
    const { banco } = servidor.meios
    await banco.apagar(`${RAIZ}/cartas_apresentacao_numeracao/atual`)
    const lotacoes = (await banco.buscar(`${RAIZ}/escalas`, {})) as Lotacao[]
    // Needs at least two assignments that are not 'Inativo'; with fewer, reading postoId in the
    // loop below throws before any page opens.
    const [primeira, segunda] = lotacoes.filter(({ status }) => status !== 'Inativo')
    for (const { postoId } of [primeira!, segunda!]) {
      const { clienteId } = (await banco.ler<Posto>(`${RAIZ}/postos/${postoId}`))!
      const contatos = [{ email: 'rh@condominio.example' }]
      await banco.mesclar(`${RAIZ}/contatos_dos_clientes/${clienteId}`, { contatosPorSetor: { dp: { contatos } } })
    }
    const ficha = ({ funcionarioId }: Lotacao) => `/app/funcionarios?ficha=${funcionarioId}&aba=documentos`
    const rh = await abrir('rh', ficha(primeira!))
    const admin = await abrir('admin', ficha(segunda!))
    await Promise.all([preencher(rh), preencher(admin)])
    for (const pagina of [rh, admin]) {
      await pagina.getByLabel(/^Número da primeira carta/).fill('500')
      await pagina.getByText(/^A primeira carta sai com o número/).click()
    }
    // Either session may win the race, so both messages accept 0500 or 0501. The sorted ids
    // checked afterwards prove that the numbers differ and leave no gap.
    await Promise.all([emitir(rh), emitir(admin)])
    await expect(rh.getByText(/^Carta nº 050[01] emitida\.$/)).toBeVisible()
    await expect(admin.getByText(/^Carta nº 050[01] emitida\.$/)).toBeVisible()
    const cartas = await banco.buscar(`${RAIZ}/cartas_apresentacao`, { filtros: [['numero', '<=', 501]] })
    expect(cartas.map(({ id }) => id).sort()).toEqual(['500', '501'])

    await admin.getByRole('button', { name: 'Cancelar', exact: true }).click()
    await admin.getByPlaceholder('Por que cancelar? (fica no registro)').fill('Foi para outro posto')
    await admin.getByRole('button', { name: 'Confirmar', exact: true }).click()
    await expect(admin.getByText(/cancelada\. O número continua no livro\.$/)).toBeVisible()

    await rh.getByRole('button', { name: 'Enviar ao cliente' }).click()
    await expect(rh.getByText('DP / RH: rh@condominio.example')).toBeVisible()
    await rh.getByRole('button', { name: 'Mandar a carta' }).click()
    await expect(rh.getByText(/enviada ao cliente \(rh\*\*\*@condominio\.example\)\.$/)).toBeVisible()
    // The nested lists check two counts at once: one message to this address, carrying one
    // attachment. A second message would add another inner list and fail the comparison.
    const recebidas = smtp.cartas.filter(({ para }) => para.includes('rh@condominio.example'))
    expect(recebidas.map(({ anexos }) => anexos.map(({ tipo }) => tipo))).toEqual([['application/pdf']])

    await navegar(rh, '/app/cartas-apresentacao')
    // Number 500 belongs to one of the two letters whichever session won, and a cancelled letter
    // is expected to stay in the list, so this search does not depend on the race.
    await rh.getByPlaceholder('Buscar pessoa, número ou posto…').fill('500')
    await expect(rh.getByRole('cell', { name: /0500/ })).toBeVisible()
  },
)
