// @vitest-environment happy-dom
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { setItem } from '@/data/gravacao/itens'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { lerServicosFiscais } from '../lerServicosFiscais'
import { baseCom, NITEROI, naBase } from '../paraTestes'
import type { ServicosFiscais } from '../tipos'
import { JanelaDaBaseFiscal } from './JanelaDaBaseFiscal'
import { salvarCatalogo } from './salvarCatalogo'

/**
 * Signs in to the test environment before any test runs; the helpers below read and write through
 * this same server.
 */
const { servidor } = await entrarNoAmbienteDeTeste()
/**
 * Reads the raw stored document, so tests can check what was written apart from how
 * lerServicosFiscais interprets it.
 */
const gravado = () =>
  servidor.banco.ler<{ alteracoes: { resumo: string }[] }>(`orgs/${AMBIENTE_DE_TESTE}/config/servicos_fiscais`)
const ler = async () => lerServicosFiscais(await gravado())
const ultimoResumo = async () => (await gravado())?.alteracoes.at(-1)?.resumo

/**
 * Passes the same reading as aoAbrir and lido, which means nobody else changed anything in
 * between. Each key in mudancas replaces its whole section.
 */
async function salvar(mudancas: Partial<ServicosFiscais>, marcas: Record<string, boolean> = {}) {
  const lido = await ler()
  const autor = { por: 'Marta', porUid: servidor.uids.Admin }
  return salvarCatalogo({
    aoAbrir: lido,
    lido,
    editado: { ...lido, ...mudancas },
    marcas,
    autor,
    baseLegal: fonteDaBase(),
  })
}

/**
 * The name ends with a space, so confirming this service also covers text that may read back
 * differently from how it was typed.
 */
const vigia = { id: 'v', nome: 'Vigia ', itemLc116: '11.02', cTribNac: '110201' }
/**
 * The rate of 9 lies outside the legal range, so confirming this municipality opens the question;
 * the test that needs no question overrides it with 3.
 */
const niteroi = { ibge: NITEROI, nome: 'Niterói', uf: 'RJ', issPct: 9 }

test('a confirmação vale para o conteúdo salvo, e cada gravação fica no histórico', async () => {
  const { ibscbs } = await ler()
  const comCodigos = (cTribMunPorMunicipio: Record<string, string>) => [{ ...vigia, cTribMunPorMunicipio }]
  // A refused municipal code stops the save before any write, so the document still does not exist
  // afterwards.
  expect(await salvar({ servicos: comCodigos({ [NITEROI]: '000' }) })).toMatch(/Niterói: O código municipal .* 000\.$/)
  expect(await gravado()).toBeNull()

  // Only the first entry survives the reading: the key '330330' is a digit short and '3304557' has
  // a blank code.
  const servicos = comCodigos({ [NITEROI]: '001', '330330': '002', '3304557': '' })
  await salvar(
    { servicos, ibscbs: { ...ibscbs, cbsPct2027: 9 } },
    { 'servico:v': true, 'servico:sumiu': true, ibscbs: true },
  )
  expect((await ler()).servicos).toEqual([
    expect.objectContaining({ aConfirmar: false, cTribMunPorMunicipio: { [NITEROI]: '001' } }),
  ])
  // The mark for 'servico:sumiu' matches no item, so it is neither stored nor mentioned in the
  // summary.
  expect(await ultimoResumo()).toBe('editou serviços/municípios/IBS-CBS; confirmou servico:v; confirmou ibscbs')

  await salvar({})
  expect(await ultimoResumo()).toBe('salvou')

  // Going back to the original ibscbs removes the 2027 rate, and the content no longer matches
  // what was signed. Its entry stays in confirmacoes but the item returns to unconfirmed, while
  // unmarking the service deletes its entry.
  await salvar({ ibscbs }, { 'servico:v': false })
  const depois = await ler()
  expect([depois.ibscbs.cbsPct2027, depois.ibscbs.aConfirmar, Object.keys(depois.confirmacoes)]).toEqual([
    undefined,
    true,
    ['ibscbs'],
  ])
  // A direct write that tries to empty the history is refused by the server.
  await expect(setItem('config', 'servicos_fiscais', { alteracoes: [] })).rejects.toMatchObject({
    code: 'permission-denied',
  })
})

test.each([
  ['Deixar a confirmar', false],
  ['O contador conferiu', true],
])('ISS de 9% se salva, e "%s" decide a confirmação', async (resposta, confirmado) => {
  // Not awaited yet, because the save is waiting for the answer clicked on the next line; awaiting
  // here would never finish.
  const salvando = salvar({ municipios: [niteroi] }, { [`municipio:${NITEROI}`]: true })
  fireEvent.click(await screen.findByRole('button', { name: resposta }))
  await salvando
  // The rate is stored with either answer; only the confirmation depends on it.
  expect((await ler()).municipios).toMatchObject([
    { issPct: 9, aConfirmar: !confirmado, foraDaFaixaConfirmada: confirmado },
  ])
})

test('da base fiscal, o que contraria um item confirmado vem desmarcado', async () => {
  const salvando = salvar(
    { servicos: [vigia], municipios: [{ ...niteroi, issPct: 3 }] },
    { [`municipio:${NITEROI}`]: true },
  )
  const config = await salvando.then(ler)
  const aoAplicar = vi.fn()
  // The base proposes municipal code 004 and a rate of 2, against a confirmed rate of 3. Both are
  // listed, but only the code comes selected.
  const base = baseCom({ servicos: [naBase('110201', { cTribMun: '004', aliquota: 2 })] })
  render(<JanelaDaBaseFiscal config={config} base={base} aoAplicar={aoAplicar} aoFechar={() => {}} />)
  screen.getByText(/^1 de 2 escolhido/)
  fireEvent.click(screen.getByRole('button', { name: 'Aplicar 1' }))
  // Only the code was applied: the municipalities come back unchanged and the count is 1.
  expect(aoAplicar.mock.lastCall).toMatchObject([
    { servicos: [{ cTribMunPorMunicipio: { [NITEROI]: '004' } }], municipios: config.municipios },
    1,
  ])
})

test('o administrador confirma o que via, e não o que um colega mudou enquanto isso', async () => {
  await salvar({ servicos: [vigia] })
  // Captured before the second save, which plays the colleague's change from 110201 to 110301.
  const aoAbrir = await ler()
  await salvar({ servicos: [{ ...vigia, cTribNac: '110301' }] })
  const editado = { ...aoAbrir, ibscbs: { ...aoAbrir.ibscbs, cbsPct: 1 } }
  await salvarCatalogo({
    aoAbrir,
    lido: await ler(),
    editado,
    marcas: { 'servico:v': true, ibscbs: true },
    autor: { por: 'Marta', porUid: servidor.uids.Admin },
    baseLegal: fonteDaBase(),
  })
  const { servicos, ibscbs } = await ler()
  // The merge keeps the colleague's code, but the signature was made over 110201, so the service
  // remains to be confirmed. The ibscbs section was changed only by this person, so its
  // confirmation holds.
  expect(servicos).toMatchObject([{ cTribNac: '110301', aConfirmar: true }])
  expect(ibscbs).toMatchObject({ cbsPct: 1, aConfirmar: false })
})
