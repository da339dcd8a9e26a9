/*
 * Exercises the access rules of the staff records against a test server, with one open page per
 * role. Preparation goes through the server's own database and file store, while the actions under
 * check go through a role's page, where they may be refused. The tests share the server and run in
 * order: the ana record is written again before each one, but other records and the permissions
 * given to a user carry over. The subjects run from fields and companies to stored files, the
 * contract history and eSocial events.
 */
import {
  apagarArquivo,
  baixarBytesDoArquivo,
  guardarArquivo,
  listarArquivos,
  referenciaDeArquivo,
} from '@nuvem/cliente/arquivos'
import {
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  lerDocumento,
  limitar,
  onde,
  ordenarPor,
} from '@nuvem/cliente/banco'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { Dados } from '@nuvem/comum/valores'
import {
  AMBIENTE_DE_TESTE,
  abrirServidorDeTeste,
  type PapelDeTeste,
  type ServidorDeTeste,
} from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * The CPF, the salary and the account are here so that the reduced list has something to leave
 * out.
 */
const ANA = {
  nome: 'Ana Lima',
  cargo: 'Vigilante',
  status: 'Ativo',
  empresaId: 'e1',
  cpf: '529.982.247-25',
  salarioCentavos: 250_000,
  conta: '123-4',
}

let servidor: ServidorDeTeste
/**
 * Starts empty and is filled in beforeAll, so it can be used only inside the tests and hooks.
 */
const paginas = {} as Record<PapelDeTeste, PaginaDeTeste>
beforeAll(async () => {
  servidor = await abrirServidorDeTeste()
  for (const papel of ['Admin', 'RH', 'Financeiro', 'Operacional'] as const)
    paginas[papel] = await abrirPagina(servidor, papel)
})
// The pages close first, while the server they talk to is still up.
afterAll(async () => {
  await Promise.all(Object.values(paginas).map(pagina => pagina.fechar()))
  await servidor.fechar()
})
// Written by the server, so no role's permissions interfere with the preparation.
beforeEach(() => servidor.banco.gravar(`${RAIZ}/funcionarios/ana`, ANA))

const colecao = (papel: PapelDeTeste, nome: string) => colecaoPorCaminho(paginas[papel].banco, RAIZ, nome)
const ana = (papel: PapelDeTeste) => documentoPorCaminho(paginas[papel].banco, RAIZ, 'funcionarios', 'ana')
/**
 * Only the code is compared, so the message of a refusal may change without breaking these checks.
 */
const RECUSADA = { code: 'permission-denied' }

test('o quadro acompanha as fichas na mesma gravação, sem documentos, salário nem conta', async () => {
  // Read as Operacional, the role that is refused the full records a few lines below.
  const quadro = async () => (await lerConsulta(colecao('Operacional', 'funcionarios_quadro'))).docs.map(d => d.data())
  expect(await quadro()).toEqual([{ nome: 'Ana Lima', cargo: 'Vigilante', status: 'Ativo', empresaId: 'e1' }])
  // Changes one visible field and two that are not, and only the job title may appear in the list.
  await atualizarDocumento(ana('RH'), { cargo: 'Porteira', salarioCentavos: 260_000, 'esocial.sexo': 'F' })
  expect(await quadro()).toEqual([{ nome: 'Ana Lima', cargo: 'Porteira', status: 'Ativo', empresaId: 'e1' }])
  await expect(lerConsulta(colecao('Operacional', 'funcionarios'))).rejects.toMatchObject(RECUSADA)
  // The list follows the records and cannot be written directly, not even by RH, who can edit the
  // records themselves.
  await expect(
    atualizarDocumento(documentoPorCaminho(paginas.RH.banco, RAIZ, 'funcionarios_quadro', 'ana'), { nome: 'Outra' }),
  ).rejects.toMatchObject(RECUSADA)
  await servidor.banco.apagar(`${RAIZ}/funcionarios/ana`)
  expect(await quadro()).toEqual([])
})

test('a conta de quem já recebe por ela só muda com o direito próprio', async () => {
  await expect(atualizarDocumento(ana('Financeiro'), { conta: '999' })).rejects.toMatchObject(RECUSADA)
  // Sending the account with the value it already has is accepted: the right is asked for when the
  // value changes, not when the field is present.
  await atualizarDocumento(ana('Financeiro'), { cargo: 'Líder', conta: ANA.conta })
  await atualizarDocumento(ana('RH'), { conta: '999' })
  // juntouFichas decides which other folders open along with this record, as the test of the
  // papers shows, so RH cannot fill it in from a page.
  await expect(atualizarDocumento(ana('RH'), { juntouFichas: ['x'] })).rejects.toMatchObject(RECUSADA)
})

test('os dados fiscais da empresa, com que se emitem as notas, só o Admin os muda', async () => {
  await servidor.banco.gravar(`${RAIZ}/empresas/casa`, { nome: 'Casa', fiscal: { ambiente: 'homologacao' } })
  const mudar = (papel: PapelDeTeste, muda: Dados) =>
    atualizarDocumento(documentoPorCaminho(paginas[papel].banco, RAIZ, 'empresas', 'casa'), muda)
  const fiscal = { ambiente: 'producao' }
  for (const papel of ['RH', 'Financeiro'] as const) {
    // The name goes through for both roles, which shows that the next refusal is about the fiscal
    // data and not about the company as a whole.
    await mudar(papel, { nome: `Casa, pelo ${papel}` })
    await expect(mudar(papel, { fiscal })).rejects.toMatchObject(RECUSADA)
  }
  await mudar('Admin', { fiscal })
})

test('o papel guardado arquiva-se, mas não se troca por outro', async () => {
  const documento = documentoPorCaminho(paginas.RH.banco, RAIZ, 'funcionarios_documentos', 'contrato')
  // The owner appears twice, in funcionarioId and in the path; with caio only the path disagrees,
  // and that is enough for a refusal.
  const guardar = (dono: string) =>
    gravarDocumento(documento, { funcionarioId: 'ana', tipo: 'contrato', caminho: `${dono}/1.pdf`, arquivado: false })
  // Apagada a Ana, sairia com ela o papel do Caio.
  await expect(guardar('caio')).rejects.toMatchObject(RECUSADA)
  await guardar('ana')
  // Archiving is the change allowed here; the path stays as it was first written.
  await atualizarDocumento(documento, { arquivado: true })
  await expect(atualizarDocumento(documento, { caminho: '2.pdf' })).rejects.toMatchObject(RECUSADA)
  // Left behind, this paper of ana would also turn up in the funcionarios_documentos list checked
  // further on, which expects exactly two ids.
  await servidor.banco.apagar(`${RAIZ}/funcionarios_documentos/contrato`)
})

/** O RH passa a cuidar só da empresa da Ana; a Bia é de outra, e o Caio, de nenhuma. */
async function limitarRH(): Promise<void> {
  await servidor.banco.gravar(`${RAIZ}/funcionarios/bia`, { nome: 'Bia', empresaId: 'e2' })
  await servidor.banco.gravar(`${RAIZ}/funcionarios/caio`, { nome: 'Caio' })
  // Nothing here lifts this limit afterwards, so tests that need an RH who sees all companies have
  // to come before the first call.
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: ['e1'] } })
}

test('quem só vê algumas empresas não lê nem toma as pessoas das outras', async () => {
  await limitarRH()
  const fichas = colecao('RH', 'funcionarios')
  // A query without the company filter is refused as a whole; it is not cut down to the permitted
  // records.
  await expect(lerConsulta(fichas)).rejects.toMatchObject(RECUSADA)
  // The filter has to name null and the empty string as well: caio has no empresaId and is still
  // expected in the result.
  const daEmpresa = consulta(fichas, onde('empresaId', 'in', ['e1', null, '']))
  expect((await lerConsulta(daEmpresa)).docs.map(d => d.id)).toEqual(['ana', 'caio'])
  // Moving ana to e2 would hand her to a company this user does not look after.
  await expect(atualizarDocumento(ana('RH'), { empresaId: 'e2' })).rejects.toMatchObject(RECUSADA)
})

test('nem descobre quanto ganham, comparando-as com as suas', async () => {
  await limitarRH()
  // One centavo more is enough for bia to come first in the descending order, if she took part in
  // it.
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/bia`, { salarioCentavos: ANA.salarioCentavos + 1 })
  const quemGanhaMais = consulta(
    colecao('RH', 'funcionarios'),
    onde('$id', 'in', ['ana', 'bia']),
    ordenarPor('salarioCentavos', 'desc'),
    limitar(1),
  )
  // The limit of 1 would return bia if the comparison included her; getting ana shows that she is
  // out before the ordering and the cut.
  expect((await lerConsulta(quemGanhaMais)).docs.map(d => d.id)).toEqual(['ana'])
})

test('nem o que cada uma recebe de benefícios', async () => {
  await limitarRH()
  // Both orders name bia, so what separates them is the company of the order and not the people in
  // it.
  for (const empresaId of ['e1', 'e2'])
    await servidor.banco.gravar(`${RAIZ}/beneficios_pedidos/${empresaId}`, { empresaId, pessoasIds: ['bia'] })
  const pedidos = colecao('RH', 'beneficios_pedidos')
  await expect(lerConsulta(pedidos)).rejects.toMatchObject(RECUSADA)
  expect((await lerConsulta(consulta(pedidos, onde('empresaId', 'in', ['e1'])))).docs.map(d => d.id)).toEqual(['e1'])
})

test('nem lista os CPFs; o que já se sabe, confere-se um a um', async () => {
  await limitarRH()
  await servidor.banco.gravar(`${RAIZ}/chaves_funcionarios/cpf-da-bia`, { ref: 'bia' })
  await expect(lerConsulta(colecao('RH', 'chaves_funcionarios'))).rejects.toMatchObject(RECUSADA)
  const reserva = documentoPorCaminho(paginas.RH.banco, RAIZ, 'chaves_funcionarios', 'cpf-da-bia')
  // Knowing the key allows a single read, enough to find out that a CPF is taken, while the whole
  // list stays closed.
  expect((await lerDocumento(reserva)).exists()).toBe(true)
})

// daBia changes the record in the other company and muda is what RH sends. The CPF is compared by
// its digits, so 111.444.777-35, the same digits as text and the same as a number all collide. The
// clash matters when the CPF is being put on a record or the record becomes active again; a new
// phone number on the old record passes. A colleague who has already left, or an empty CPF, blocks
// nothing.
test.each<[quem: string, ficha: string, muda: Dados, daBia: Dados, aceita: boolean]>([
  ['faz uma ficha com o CPF de quem trabalha noutra', 'nova', { cpf: '111.444.777-35' }, {}, false],
  ['o escreve de outro modo', 'nova', { cpf: 11144477735 }, { cpf: '11144477735' }, false],
  ['o põe numa ficha que já tinha', 'ana', { cpf: '11144477735' }, {}, false],
  ['traz de volta uma ficha com ele', 'antiga', { status: 'Ativo' }, {}, false],
  ['corrige outra coisa nessa ficha', 'antiga', { tel: '21 99999-0000' }, {}, true],
  [
    'o põe na ficha de quem já saiu da outra',
    'nova',
    { cpf: '111.444.777-35' },
    { desligamentoEm: '2024-01-31' },
    true,
  ],
  ['grava duas vezes a mesma ficha', 'ana', ANA, {}, true],
  ['faz uma ficha sem CPF, como outras', 'nova', { cpf: '' }, { cpf: '' }, true],
])('os códigos do portal vão para a ficha do CPF: o RH de uma empresa %s', async (_, id, muda, daBia, aceita) => {
  await limitarRH()
  const bia = { nome: 'Bia', empresaId: 'e2', status: 'Ativo', cpf: '111.444.777-35', email: 'bia@casa.example' }
  await servidor.banco.gravar(`${RAIZ}/funcionarios/bia`, { ...bia, ...daBia })
  // The same CPF in company e1 but dismissed, which is how two records with one CPF come to exist
  // side by side.
  await servidor.banco.gravar(`${RAIZ}/funcionarios/antiga`, { ...bia, empresaId: 'e1', status: 'Desligado' })
  // An earlier case may have created this record, and the case needs to start as a creation.
  await servidor.banco.apagar(`${RAIZ}/funcionarios/nova`)
  const ficha = documentoPorCaminho(paginas.RH.banco, RAIZ, 'funcionarios', id)
  const novo = { nome: 'Bia', empresaId: 'e1', status: 'Ativo', email: 'rh@casa.example' }
  const gravar = id === 'nova' ? gravarDocumento(ficha, { ...novo, ...muda }) : atualizarDocumento(ficha, muda)
  // A success resolves to undefined, so one comparison covers both outcomes. porque is declared
  // further down, which works because this body runs only after the module has loaded.
  expect(await gravar.catch(porque)).toBe(aceita ? undefined : 'Já existe um cadastro com este CPF.')
})

// Records of these collections carry only the person's id, so the company has to be found through
// the person.
test.each([
  'funcionarios_documentos',
  'ocorrencias',
  'ocorrencias_detalhe',
  'ferias',
  'biometria',
  'documentos_publicados',
])('nem o que só diz de quem é, em %s', async nome => {
  await limitarRH()
  for (const funcionarioId of ['ana', 'bia', 'caio'])
    await servidor.banco.gravar(`${RAIZ}/${nome}/${funcionarioId}`, { funcionarioId })
  const registros = colecao('RH', nome)
  const vistos = async () => {
    // The test does not write empresaDaPessoa in these records, yet the filter finds them by it:
    // the value comes from the person's record.
    const daEmpresa = onde('empresaDaPessoa', 'in', ['e1', null, ''])
    return (await lerConsulta(consulta(registros, daEmpresa))).docs.map(d => d.id)
  }
  await expect(lerConsulta(registros)).rejects.toMatchObject(RECUSADA)
  expect(await vistos()).toEqual(['ana', 'caio'])
  const daBia = documentoPorCaminho(paginas.RH.banco, RAIZ, nome, 'bia')
  // A single read of a closed record answers as if it did not exist, whereas the open query above
  // is refused.
  expect((await lerDocumento(daBia)).exists()).toBe(false)
  // Pointing the record at ana, whom RH can see, would otherwise be a way to take it over.
  await expect(atualizarDocumento(daBia, { funcionarioId: 'ana' })).rejects.toMatchObject(RECUSADA)

  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, { empresaId: 'e2' })
  // Only the person's record changed company, and her entry left the view; caio, without a
  // company, remains.
  expect(await vistos()).toEqual(['caio'])
})

test('os papéis de uma pessoa só se abrem, se listam e se guardam para quem vê a ficha dela', async () => {
  await limitarRH()
  // repetida is a record that was merged into ana, so its folder must open for whoever sees hers.
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, { juntouFichas: ['repetida'] })
  const arquivo = (papel: PapelDeTeste, caminho: string) =>
    referenciaDeArquivo({ nuvem: paginas[papel].nuvem }, `${RAIZ}/pessoal/documentos/${caminho}`)
  const PDF = new Blob(['%PDF-1.4'])
  // One id for each situation: a person in view, a merged record, a person of another company, and
  // an id that this test gives no record.
  const pessoas = ['ana', 'repetida', 'bia', 'sumiu']
  for (const pessoa of pessoas) await guardarArquivo(arquivo('Financeiro', `${pessoa}/rg/a.pdf`), PDF)

  const abrem = async (papel: PapelDeTeste) => {
    // allSettled waits for the four downloads, so a refusal becomes false in its position instead
    // of ending the check.
    const lidos = pessoas.map(pessoa => baixarBytesDoArquivo(arquivo(papel, `${pessoa}/rg/a.pdf`)))
    return (await Promise.allSettled(lidos)).map(({ status }) => status === 'fulfilled')
  }
  expect(await abrem('Financeiro')).toEqual([true, true, true, true])
  // The merged folder opens with ana. The folder of bia and the one without a known owner stay
  // closed for the limited RH.
  expect(await abrem('RH')).toEqual([true, true, false, false])
  const SEM_ACESSO = { code: 'storage/unauthorized' }
  await expect(guardarArquivo(arquivo('RH', 'bia/rg/b.pdf'), PDF)).rejects.toMatchObject(SEM_ACESSO)
  await expect(listarArquivos(arquivo('RH', 'bia'))).rejects.toMatchObject(SEM_ACESSO)
  expect(await listarArquivos(arquivo('RH', 'ana'))).toHaveLength(1)
  // Listing the parent folder would reveal the names of the folders of people out of view.
  const todos = referenciaDeArquivo({ nuvem: paginas.RH.nuvem }, `${RAIZ}/pessoal`)
  await expect(listarArquivos(todos)).rejects.toMatchObject(SEM_ACESSO)
})

test('o papel assinado fica como foi guardado; só se desfaz o próprio envio, e antes de um registro o citar', async () => {
  const arquivo = (papel: PapelDeTeste, caminho: string) =>
    referenciaDeArquivo({ nuvem: paginas[papel].nuvem }, `${RAIZ}/${caminho}`)
  const contrato = 'pessoal/documentos/ana/contrato/1-contrato.pdf'
  const recibo = 'financeiro/despesas/d1/1-recibo.pdf'
  const JA_GUARDADO = 'não se troca nem se apaga'
  // Both kinds of path get the same treatment: the second upload to a path already in use is
  // refused, even from the user who made the first.
  for (const caminho of [contrato, recibo]) {
    await guardarArquivo(arquivo('Financeiro', caminho), new Blob(['%PDF-1.4 assinado']))
    await expect(guardarArquivo(arquivo('Financeiro', caminho), new Blob(['%PDF-1.4 outro']))).rejects.toThrow(
      JA_GUARDADO,
    )
  }
  // O recibo é citado por mais registros do que os que se procuram.
  await expect(apagarArquivo(arquivo('Financeiro', recibo))).rejects.toThrow(JA_GUARDADO)
  const { banco } = servidor
  // The record cites the file by its full path, root included.
  await banco.gravar(`${RAIZ}/funcionarios_documentos/c`, { funcionarioId: 'ana', caminho: `${RAIZ}/${contrato}` })
  await expect(apagarArquivo(arquivo('Financeiro', contrato))).rejects.toThrow(JA_GUARDADO)
  // The content is still that of the first upload, so the refused one left no trace.
  expect(Buffer.from(await baixarBytesDoArquivo(arquivo('RH', contrato))).toString()).toBe('%PDF-1.4 assinado')
  // With the citation gone, the only thing that separates the next two attempts is who sent the
  // file.
  await banco.apagar(`${RAIZ}/funcionarios_documentos/c`)
  // RH can read this contract but did not upload it, so it cannot undo the upload.
  await expect(apagarArquivo(arquivo('RH', contrato))).rejects.toThrow(JA_GUARDADO)
  await apagarArquivo(arquivo('Financeiro', contrato))
  expect(await servidor.arquivos.listar(`${RAIZ}/pessoal/documentos/ana/contrato`)).toEqual([])
})

test('a declaração de quem só trabalha em eventos não depende das empresas de quem a guarda', async () => {
  await limitarRH()
  // A provider without a company, so the limit on RH has nothing to compare with.
  await servidor.banco.gravar(`${RAIZ}/prestadores/avulso`, { nome: 'Rui' })
  const guardar = (pasta: string) =>
    guardarArquivo(
      referenciaDeArquivo({ nuvem: paginas.RH.nuvem }, `${RAIZ}/pessoal/${pasta}/a.pdf`),
      new Blob(['%PDF-1.4']),
    )
  await guardar('declaracoes-pf/avulso')
  const listar = (pasta: string) =>
    listarArquivos(referenciaDeArquivo({ nuvem: paginas.RH.nuvem }, `${RAIZ}/pessoal/${pasta}`))
  expect(await listar('declaracoes-pf/avulso')).toHaveLength(1)
  // Com a de um prestador seu não se lista a pasta de todos, tenha ele o id que tiver.
  await gravarDocumento(documentoPorCaminho(paginas.RH.banco, `${RAIZ}/prestadores/x`), { nome: 'Rui' })
  await expect(listar('declaracoes-pf')).rejects.toMatchObject({ code: 'storage/unauthorized' })
  // Um prestador novo com o id de uma ficha abriria a pasta dela.
  await expect(
    gravarDocumento(documentoPorCaminho(paginas.RH.banco, `${RAIZ}/prestadores/bia`), { nome: 'Rui' }),
  ).rejects.toMatchObject({ code: 'permission-denied' })
  // The pairs are crossed on purpose: a staff id in the folder of the providers and a provider id
  // in the folder of the staff. Neither the folder nor the id is enough alone.
  for (const alheia of ['declaracoes-pf/bia', 'documentos/avulso'])
    await expect(guardar(alheia)).rejects.toMatchObject({ code: 'storage/unauthorized' })
})

test.each(['funcionarios', 'prestadores'])(
  'um registro novo em %s não toma o id da ficha que se juntou a uma de outra empresa, e não abre os papéis dela',
  async cadastro => {
    await limitarRH()
    // The merged id belongs to bia, who works for e2. A new record under that id in e1 would open
    // its papers to the limited RH.
    await servidor.banco.atualizar(`${RAIZ}/funcionarios/bia`, { juntouFichas: ['a-repetida'] })
    const nova = documentoPorCaminho(paginas.RH.banco, RAIZ, cadastro, 'a-repetida')
    await expect(gravarDocumento(nova, { nome: 'Rui', empresaId: 'e1' })).rejects.toMatchObject(RECUSADA)
  },
)

// The person's photo is limited by the company, and the client's papers by the client's id. campo
// only gives the record some content in the second case, where the value e1 or e2 plays no part.
test.each([
  ['a foto', 'RH', 'funcionarios', { empresasPermitidas: ['e1'] }, 'empresaId'],
  ['os papéis do cliente', 'Financeiro', 'clientes', { clientesPermitidos: ['seu'] }, 'nome'],
] as const)('%s também é só de quem vê o registro', async (_, papel, pasta, permissoes, campo) => {
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids[papel]}`, { permissoes })
  await servidor.banco.gravar(`${RAIZ}/${pasta}/seu`, { [campo]: 'e1' })
  await servidor.banco.gravar(`${RAIZ}/${pasta}/alheio`, { [campo]: 'e2' })
  const arquivo = (caminho: string) =>
    referenciaDeArquivo({ nuvem: paginas[papel].nuvem }, `${RAIZ}/${pasta}/${caminho}`)
  // Both files are placed by the server, so the refusals below concern reading and not the upload.
  for (const dono of ['seu', 'alheio'])
    await servidor.arquivos.guardar({ caminho: `${RAIZ}/${pasta}/${dono}/a.png`, bytes: new Uint8Array([1]) })
  expect(await listarArquivos(arquivo('seu'))).toHaveLength(1)
  const SEM_ACESSO = { code: 'storage/unauthorized' }
  await expect(listarArquivos(arquivo('alheio'))).rejects.toMatchObject(SEM_ACESSO)
  await expect(baixarBytesDoArquivo(arquivo('alheio/a.png'))).rejects.toMatchObject(SEM_ACESSO)
})

/**
 * One entry of the contract history: the start date, the new salary and the one it replaces.
 */
const aumento = (aPartirDe: string, de: number, para: number) => ({
  aPartirDe,
  muda: { salarioCentavos: para },
  antes: { salarioCentavos: de },
  motivo: 'aumento',
})
/**
 * Turns a refusal into its text, so that a case can compare it with undefined or with part of a
 * message.
 */
const porque = ({ message }: Error) => message
const PRIMEIRO = aumento('2024-03-01', 200_000, 250_000)

// The salary in the record and the end of the history have to tell the same story. The accepted
// case goes from 250.000 to 260.000 in both. The others break one side each: a salary with no
// entry, a rewritten entry of 900.000 against a salary of 250.000, an entry dated 2099, and one
// slipped in before the last.
test.each([
  ['registra outro aumento', 260_000, [PRIMEIRO, aumento('2024-06-01', 250_000, 260_000)], true],
  ['troca o salário por fora do histórico', 260_000, [PRIMEIRO], false],
  ['troca o histórico por fora do salário', 250_000, [aumento('2024-03-01', 200_000, 900_000)], false],
  ['data um aumento no futuro', 260_000, [PRIMEIRO, aumento('2099-01-01', 250_000, 260_000)], false],
  ['enfia uma mudança antes da última', 250_000, [aumento('2024-01-01', 100, 200_000), PRIMEIRO], false],
])('numa ficha com histórico de contrato, o RH %s', async (_, salarioCentavos, vigenciasContratuais, aceita) => {
  // The record starts with a single entry that ends at 250.000, the same salary ana already has.
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, { vigenciasContratuais: [PRIMEIRO] })
  const ficha = documentoPorCaminho(paginas.RH.banco, RAIZ, 'funcionarios', 'ana')
  const resposta = await atualizarDocumento(ficha, { salarioCentavos, vigenciasContratuais }).catch(porque)
  expect(resposta).toEqual(
    aceita ? undefined : expect.stringContaining('mudanças registradas com que isto não combina'),
  )
})

// A future date is refused for a change of contract type, unless the admission is on that same
// day, when there is no earlier period to contradict. Other changes, such as the hazard allowance,
// may be dated ahead.
test.each([
  ['outro vínculo a partir de um dia que ainda vem', { vinculo: 'CLT', valeDesde: '2099-01-01' }, false],
  ['outro vínculo desde um dia que passou', { vinculo: 'CLT', valeDesde: '2024-01-01' }, true],
  ['o vínculo de quem começa nesse dia', { vinculo: 'CLT', valeDesde: '2099-01-01', admissao: '2099-01-01' }, true],
  ['um adicional a partir de um dia que ainda vem', { insalubridadePct: 20, valeDesde: '2099-01-01' }, true],
])('o RH grava %s', async (_, mudanca, aceita) => {
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, { vinculo: 'Aprendiz' })
  expect(await atualizarDocumento(ana('RH'), mudanca).catch(porque)).toBe(
    aceita ? undefined : 'O vínculo não muda com data que ainda não chegou.',
  )
})

// haDias says how long ago the contract began, and desde from which day the daily rate returns,
// counted from today. With 1 and −1 both fall on yesterday, so the contract covered no day and the
// return is accepted. With 1 and 0 it covered yesterday and needs settling. With 90 and −90 the
// dates also coincide, but months have gone by, and it is refused.
test.each([
  ['o contrato de ontem, que não chegou a valer', 1, -1, true],
  ['um contrato a partir de hoje, sem o acerto dele', 1, 0, false],
  ['o contrato de há meses, que já se pagou', 90, -90, false],
])('quem recebia por diária volta a recebê-la no lugar de %s', async (_, haDias, desde, aceita) => {
  const admissao = somarDias(hoje(), -haDias)
  // A path per case, so that one case does not inherit the contract written by another.
  const caminho = `${RAIZ}/funcionarios/gil${haDias}${desde}`
  await servidor.banco.gravar(caminho, { ...ANA, vinculo: 'Freelancer' })
  // The contract arrives as a second write, so the record has first been that of someone paid by
  // the day.
  await servidor.banco.atualizar(caminho, { vinculo: 'CLT', admissao, valeDesde: admissao })
  const volta = { vinculo: 'Freelancer', valeDesde: somarDias(hoje(), desde) }
  const gravar = atualizarDocumento(documentoPorCaminho(paginas.RH.banco, caminho), volta)
  expect(await gravar.catch(porque)).toEqual(aceita ? undefined : expect.stringContaining('só volta à diária depois'))
})

test('a mudança cujo S-2206 está a caminho do governo só se corrige depois da resposta', async () => {
  const evento = `${RAIZ}/esocial_eventos/do-aumento`
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/ana`, {
    salarioCentavos: 250_000,
    vigenciasContratuais: [PRIMEIRO],
  })
  // The event is tied to the change by the person and by dtAlteracao, which repeats the start date
  // of the history entry.
  await servidor.banco.gravar(evento, {
    codigo: 'S-2206',
    situacao: 'enviado',
    referencia: { funcionarioId: 'ana' },
    entrada: { dtAlteracao: PRIMEIRO.aPartirDe },
  })
  // Keeps the date and the earlier salary and corrects only the new one, from 250.000 to 205.000,
  // in the record and in the entry alike.
  const correcao = { salarioCentavos: 205_000, vigenciasContratuais: [aumento(PRIMEIRO.aPartirDe, 200_000, 205_000)] }
  await expect(atualizarDocumento(ana('RH'), correcao)).rejects.toThrow('O contrato desta pessoa')
  // Only the state of the event changes between the two attempts, so the same correction passes
  // once the answer has arrived.
  await servidor.banco.atualizar(evento, { situacao: 'aceito' })
  await atualizarDocumento(ana('RH'), correcao)
})
