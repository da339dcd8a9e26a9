// @vitest-environment happy-dom

import { apagarDocumento, atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { abrirPagina, entrarComo, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import type { Instrumento } from '@/convencoes/instrumentos'
import { proximaCompetencia, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Empresa } from '../tipos'
import { EmpresasPage } from './EmpresasPage'
import { excluirEmpresa } from './excluirEmpresa'

const CNPJ = '11222333000181'
/**
 * The lookup answer carries bare digits and split address parts. The first test expects the screen
 * to turn them into '(21) 3333-4444' and 'Rua A — Niterói/RJ', so changing a value here means
 * changing those expectations too.
 */
const DA_RECEITA = {
  cnpj: CNPJ,
  razao_social: 'FAROL DO SUL LTDA',
  logradouro: 'Rua A',
  municipio: 'Niterói',
  uf: 'RJ',
  ddd_telefone_1: '2133334444',
}

/**
 * One server and one signed-in page serve the whole suite. What a test writes stays for the next
 * ones unless it is deleted, so the order of the tests matters.
 */
let servidor: ServidorDeTeste
let pagina: PaginaDeTeste
beforeAll(async () => {
  servidor = await abrirServidorDeTeste()
  pagina = await entrarComo(servidor)
  // The real fetch is kept before the stub takes its place: requests other than the CNPJ lookup
  // still have to go out, and calling globalThis.fetch inside the stub would call the stub itself.
  const pelaRede = globalThis.fetch
  vi.stubGlobal('fetch', (alvo: string | URL | Request, opcoes?: RequestInit) =>
    String(alvo).endsWith(CNPJ) ? Promise.resolve(Response.json(DA_RECEITA)) : pelaRede(alvo, opcoes),
  )
})
afterEach(cleanup)
afterAll(async () => {
  // The global fetch is put back first, then the page closes before the server it is signed in to.
  vi.unstubAllGlobals()
  await pagina.fechar()
  await servidor.fechar()
})

/**
 * The page reads the address and the session and shows notices, so it needs the router, the
 * session and the notices around it.
 */
const abrirTela = () =>
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <EmpresasPage />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
const campo = (id: string) => document.getElementById(id) as HTMLInputElement
/**
 * A change event replaces the whole value at once; it does not append to what the field already
 * held.
 */
const escrever = (id: string, value: string) => fireEvent.change(campo(id), { target: { value } })
/**
 * Reads the stored companies through the server, not the screen, so the assertions see what was
 * really written.
 */
const guardadas = () => servidor.banco.buscar<Omit<Empresa, 'id'>>('orgs/alfa/empresas')

test('do CNPJ ao cadastro; a janela fica aberta até o segundo salvar', async () => {
  // The convention already has another company attached. That lets the test show later that
  // linking the new one adds to the list instead of replacing it.
  await servidor.banco.gravar('orgs/alfa/instrumentos/cct', {
    nome: 'Vigilância',
    tipo: 'CCT',
    categoria: 'Vigilância',
    anexos: [{ empresaId: 'outra', instrumentoId: 'cct', preponderante: true, justificativa: 'x', em: '2024-01-01' }],
  })
  abrirTela()
  fireEvent.click(await screen.findByText('Nova empresa'))
  escrever('empresa-cnpj', CNPJ)
  // The name arrives after an asynchronous lookup. Submitting before it shows up would send a form
  // without it.
  await waitFor(() => expect(campo('empresa-razao').value).toBe('FAROL DO SUL LTDA'))
  // Typed with a decimal comma, stored as the number 1.25.
  escrever('empresa-fap', '1,25')
  fireEvent.click(screen.getByText('Cadastrar empresa'))
  await screen.findByText('Empresa cadastrada! Veja o que falta para usar.')
  const [nova] = await guardadas()
  expect(nova).toMatchObject({
    cnpj: '11.222.333/0001-81',
    endereco: 'Rua A — Niterói/RJ',
    telefone: '(21) 3333-4444',
    receita: { cnpj: CNPJ },
    fap: 1.25,
  })

  // The window is still open after the first save, now holding a stored company, so the convention
  // can be ticked without opening anything again.
  fireEvent.click(await screen.findByLabelText('Vigilância'))
  const instrumento = () => servidor.banco.ler<Instrumento>('orgs/alfa/instrumentos/cct')
  // The comparison is ordered: the earlier attachment comes first and the new company's id after
  // it.
  await waitFor(async () =>
    expect((await instrumento())?.anexos?.map(({ empresaId }) => empresaId)).toEqual(['outra', nova!.id]),
  )

  // Outra pessoa muda o telefone com esta janela aberta.
  await servidor.banco.atualizar(`orgs/alfa/empresas/${nova!.id}`, { telefone: '(21) 2222-1111' })
  // An emptied FAP has to leave the document altogether, not stay as zero or as empty text. The
  // telephone, untouched in this form, must keep the value written meanwhile by the other person.
  escrever('empresa-fap', '')
  // The selector keeps the match to buttons inside the dialog.
  fireEvent.click(screen.getByText('Salvar', { selector: '[role=dialog] button' }))
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  const [mudada] = await guardadas()
  expect(mudada).not.toHaveProperty('fap')
  expect(mudada?.telefone).toBe('(21) 2222-1111')
})

test('a empresa usada não se exclui: só se desativa', async () => {
  // Takes the company left by the first test, so this one cannot run alone.
  const [empresa] = await guardadas()
  await servidor.banco.gravar('orgs/alfa/postos/p1', { nome: 'Portaria', empresaId: empresa!.id })
  // The closed payroll line is reported under 'outros registros', while the post has a name of its
  // own in the message. Once this line is deleted, only 'posto (1)' is left to refuse the
  // deletion.
  await servidor.banco.gravar('orgs/alfa/folhas_fechadas_linhas/l1', { empresaId: empresa!.id })
  abrirTela()
  fireEvent.click(await screen.findByLabelText('Excluir FAROL DO SUL LTDA'))
  await screen.findByText(/Há registros em nome dela: posto \(1\), outros registros \(1\)/)
  await servidor.banco.apagar('orgs/alfa/folhas_fechadas_linhas/l1')
  // This reference belongs to the signed-in page's own connection, so the refusal comes from the
  // database and does not depend on any button or question on the screen.
  const porFora = documentoPorCaminho(pagina.banco, 'orgs/alfa/empresas', empresa!.id)
  await expect(apagarDocumento(porFora)).rejects.toMatchObject({ code: 'permission-denied' })
  // Called directly, without the page's question, the function still has to refuse and say which
  // records hold the company.
  await expect(excluirEmpresa(empresa!.id)).rejects.toThrow('há registros em nome dela (posto (1))')
  // Answers the question opened before the direct attempts, which is still waiting on the screen.
  fireEvent.click(screen.getByText('Desativar'))
  await screen.findByText('Empresa desativada.')
  expect((await guardadas())[0]?.ativo).toBe(false)

  // With the last record gone, the same button leads to the real deletion. The list ends empty, as
  // the next test expects to find only its own company.
  await servidor.banco.apagar('orgs/alfa/postos/p1')
  fireEvent.click(await screen.findByLabelText('Excluir FAROL DO SUL LTDA'))
  fireEvent.click(await screen.findByText('Excluir'))
  await waitFor(async () => expect(await guardadas()).toEqual([]))
})

test('quem desativa uma empresa lê o que continua em nome dela', async () => {
  const gravar = (caminho: string, dados: object) => servidor.banco.gravar(`orgs/alfa/${caminho}`, dados)
  const empresaId = 'sul'
  await gravar('empresas/sul', { nome: 'Sul' })
  await gravar('funcionarios/ana', { nome: 'Ana', empresaId })
  // Bia left in 2020, so of the two people only Ana counts: '1 pessoa'.
  await gravar('funcionarios/bia', { nome: 'Bia', empresaId, status: 'Desligado', desligamentoEm: '2020-01-02' })
  for (const id of ['vale', 'acabou']) await gravar(`contratos/${id}`, { empresaId, vigenciaInicio: '2020-01-01' })
  // Both contracts start alike, but this ending takes 'acabou' out, which leaves '1 contrato em
  // vigor'.
  await gravar('contratos_encerramentos/x', { contratoId: 'acabou', tipo: 'concluido', quando: '2020-05-01T12:00:00Z' })
  // A fatura antiga não diz a empresa: é a do contrato.
  await gravar('faturas/aberta', { contratoId: 'vale', status: 'Emitida' })
  // A paid invoice is no longer open. Only 'aberta' counts, and it reaches the company through the
  // contract 'vale'.
  await gravar('faturas/paga', { contratoId: 'vale', status: 'Paga' })
  // Lets the server triggers started by these writes finish before the screen reads the data.
  await servidor.gatilhos.esperar()
  abrirTela()
  fireEvent.click(await screen.findByText('Sul'))
  // The box starts ticked although the document has no 'ativo' field; this click unticks it and
  // brings up the notice.
  fireEvent.click(await screen.findByLabelText(/^Empresa ativa/))
  await screen.findByText(/Continuam em nome dela: 1 pessoa, 1 contrato em vigor e a cobrança de 1 fatura aberta\.$/)
  await gravar('contas_fixas/luz', { empresaId, vigenciaInicio: '2020-01', valorCentavos: 1 })
  // A que não diz a empresa é a do posto.
  await gravar('postos/p', { nome: 'Portaria', contratoId: 'vale' })
  // This bill names only the post, the post names only the contract 'vale', and the contract names
  // the company. With 'luz', which names the company itself, that makes 2 bills.
  await gravar('contas_fixas/gas', { postoId: 'p', vigenciaInicio: '2020-01', valorCentavos: 1 })
  // The untick was never saved, so Sul is still active in the database and the delete button
  // offers deactivation instead of failing.
  cleanup()
  abrirTela()
  fireEvent.click(await screen.findByLabelText('Excluir Sul'))
  await screen.findByText(/Continuam em nome dela: .*2 contas fixas por mês/)
  fireEvent.click(screen.getByText('Cancelar'))
  // The database is shared, so these documents are removed by hand before the next test.
  const gravados = ['contratos/vale', 'contratos/acabou', 'empresas/sul', 'faturas/aberta', 'contas_fixas/luz']
  for (const caminho of [...gravados, 'contas_fixas/gas', 'postos/p'])
    await servidor.banco.apagar(`orgs/alfa/${caminho}`)
})

test('quem muda a tributação diz desde que mês, e o que valia antes fica lembrado; desativa-se sempre hoje', async () => {
  // There is no 'ativo' field here, which is why the remembered earlier value of it is null
  // further down.
  const velha = { nome: 'Velha', cnpj: '11.222.333/0001-81', criadoEm: '2020-01-02T12:00:00Z', fap: 1 }
  await servidor.banco.gravar('orgs/alfa/empresas/velha', velha)
  abrirTela()
  fireEvent.click(await screen.findByText('Velha'))
  await screen.findByRole('dialog')
  escrever('empresa-fap', '1,5')
  fireEvent.click(screen.getByLabelText(/^Empresa ativa/))
  fireEvent.click(screen.getByText('Salvar', { selector: '[role=dialog] button' }))
  // The first attempt to save must stop here: a new FAP needs a starting month before it can be
  // written.
  await screen.findAllByText('Diga se isto mudou, e a partir de quando, ou se sempre foi assim.')
  // Cuts the day off today's date to get the month. On 2024-05-10 that is '2024-05', and the
  // option chosen is June 2024.
  const mesQueVem = proximaCompetencia(hoje().slice(0, 7))
  fireEvent.click(screen.getByRole('combobox', { name: 'Mudou a partir de' }))
  fireEvent.click(screen.getByRole('option', { name: mesBr(mesQueVem) }))
  screen.getByText(/continua valendo: FAP 1\./)
  fireEvent.click(screen.getByText('Salvar', { selector: '[role=dialog] button' }))
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  // The two changes end on different days. Saved on 2024-05-10 with June chosen, 'ativo' held
  // until 2024-05-09, because deactivation counts from today, and FAP 1 holds until 2024-05-31.
  expect(await servidor.banco.ler('orgs/alfa/empresas/velha')).toMatchObject({
    fap: 1.5,
    anteriores: [
      { campo: 'ativo', ate: somarDias(hoje(), -1), valor: null },
      { campo: 'fap', ate: ultimoDiaDoMes(hoje().slice(0, 7)), valor: 1 },
    ],
  })
})

test('a operação não muda empresas, e só o administrador muda a política entre elas', async () => {
  await servidor.banco.gravar('orgs/alfa/empresas/e1', { nome: 'Alfa', chavePix: 'a' })
  await servidor.banco.gravar('orgs/alfa/config/dp', { toleranciaAtrasoMin: 5 })
  const [operacao, rh] = await Promise.all([abrirPagina(servidor, 'Operacional'), abrirPagina(servidor, 'RH')])
  const mudar = ({ banco }: PaginaDeTeste, caminho: string, dados: Record<string, unknown>) =>
    atualizarDocumento(documentoPorCaminho(banco, 'orgs/alfa', caminho), dados)
  // Matching the code keeps an unrelated failure, such as a missing document, from passing as a
  // refusal.
  const recusada = { code: 'permission-denied' }
  await expect(mudar(operacao, 'empresas/e1', { chavePix: 'b' })).rejects.toMatchObject(recusada)
  await mudar(rh, 'empresas/e1', { chavePix: 'b' })
  // Same document, same role, different field: HR may change the tolerance but not the transfer
  // policy, so the rule has to look at which fields change.
  await mudar(rh, 'config/dp', { toleranciaAtrasoMin: 6 })
  await expect(mudar(rh, 'config/dp', { transferenciaEntreEmpresas: 'bloquear' })).rejects.toMatchObject(recusada)
  await Promise.all([operacao.fechar(), rh.fechar()])
})

test('a quem só cuida de algumas empresas não se oferece criar outra, que depois não veria, nem se diz que só há essa', async () => {
  await servidor.banco.gravar('orgs/alfa/empresas/e1', { nome: 'Alfa' })
  // Only the permissions are narrowed; the role is still the administrator's. The missing button
  // therefore comes from the list of allowed companies.
  const perfil = `orgs/alfa/usuarios/${servidor.uids.Admin}`
  await servidor.banco.atualizar(perfil, { permissoes: { empresasPermitidas: ['e1'] } })
  abrirTela()
  await screen.findByText('Alfa')
  // The narrowed profile may reach the screen after the first drawing, so the button is given time
  // to disappear.
  await waitFor(() => expect(screen.queryByText('Nova empresa')).toBeNull())
  // Seeing one company does not prove that there is only one, so the page must not claim it to
  // someone with a partial view.
  expect(screen.queryByText(/Hoje há só uma empresa ativa/)).toBeNull()
})
