/*
 * Follows a document from the registered people, postos, clients and contracts to the issued
 * paper: who is offered, which values are filled in, how a batch is numbered, what the server
 * refuses and what remains after a person is erased. The tests on candidates and values read
 * fixtures in memory, while the others write to one test server whose records last from test to
 * test. Order therefore matters: version counts assume the earlier writes, and the erasure test
 * looks for number 2, issued by the batch test. Tests that narrow the RH user's permissions widen
 * them again at the end.
 */
import { apagarDocumento, atualizarDocumento, gravarDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { beforeAll, expect, onTestFinished, test } from 'vitest'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { docDoAmbiente } from '@/data/leituras/referencias'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { valoresDoAlvo } from '../campos/valoresDoAlvo'
import { gravarModeloDeDocumento } from '../guardar/gravarModeloDeDocumento'
import { mudancasEntreVersoes } from '../guardar/mudancasEntreVersoes'
import type { ModeloDeDocumento } from '../modelo'
import { modeloDeDocumentoEmBranco } from '../modeloNovo'
import { prepararCadastros } from './cadastrosDaEmissao'
import { candidatosDoAlvo } from './candidatosDoAlvo'
import type { DocumentoEmitido } from './documentoEmitido'
import { emitirDocumentos, fraseDaEmissao, papelDosEmitidos } from './emitirDocumentos'
import { filtrosAoAbrir, procurarAlvos } from './procurarAlvos'

/**
 * One environment for the whole file, signed in as RH. Calls through banco set up or inspect
 * records directly, while the functions under test act as this user.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
const { banco, uids } = servidor
const RAIZ = 'orgs/alfa'
const MARTA = { uid: uids.RH, nome: 'Marta' }

const LOGO = 'data:image/png;base64,iVBORw0KGgo='
/**
 * Made so that the two people differ: the RG is in the text and Ana has none, and the second
 * paragraph depends on a cargo that only Bia has. The question motivo is optional, so leaving it
 * unanswered must not block anyone.
 */
const DECLARACAO: ModeloDeDocumento = {
  ...modeloDeDocumentoEmBranco('Declaração'),
  titulo: 'Declaração nº {{documento.numero}}',
  alvo: 'colaborador',
  situacao: 'publicado',
  blocos: [
    { id: 'a', tipo: 'texto', texto: '{{colaborador.nome}}, RG {{colaborador.rg}}, de {{empresa.nome}}.' },
    { id: 'b', tipo: 'texto', texto: 'Por {{motivo}}.', se: 'colaborador.cargo' },
  ],
  campos: [{ chave: 'motivo', rotulo: 'Motivo', formato: 'texto', obrigatorio: false }],
}
/**
 * Bia has two active allocations, to an inactive posto without a contract (Norte) and to one whose
 * contract belongs to Beta (Sul). Ana has neither allocation, cargo nor RG, which covers the blank
 * cases.
 */
const cadastros = prepararCadastros(
  {
    empresas: [{ id: 'e1', nome: 'Alfa' } as Empresa, { id: 'e2', nome: 'Beta', cnpj: '11222333000181' } as Empresa],
    colaboradores: [
      { id: 'bia', nome: 'Bia', rg: '22', empresaId: 'e2', cargo: 'Porteira' } as Funcionario,
      { id: 'ana', nome: 'Ana', empresaId: 'e1' } as Funcionario,
    ],
    escalas: [
      { id: 'l1', funcionarioId: 'bia', postoId: 'p2', status: 'Ativo' } as Lotacao,
      { id: 'l2', funcionarioId: 'bia', postoId: 'p1', status: 'Ativo' } as Lotacao,
    ],
    postos: [
      { id: 'p1', nome: 'Sul', clienteId: 'c1', contratoId: 'k1' } as Posto,
      { id: 'p2', nome: 'Norte', clienteId: 'c1', status: 'Inativo' } as Posto,
    ],
    clientes: [{ id: 'c1', nome: 'Aurora', cnpj: '1' }],
    contratos: [{ id: 'k1', numero: '7', clienteId: 'c1', empresaId: 'e2' } as Contrato],
  },
  '2026-12-27',
)
/**
 * The null empresaId leaves the company to be found from the target, and hojeISO is the same day
 * the records were prepared for.
 */
const daEmissao = { empresaId: null, emissor: 'Marta', hojeISO: '2026-12-27', respostas: {} }
/**
 * Builds one entry of a batch for a colaborador. The chave identifies the request, so it defaults
 * to the person's id, and issuing twice to the same person takes a different one.
 */
const itemDe = (modeloId: string, alvoId: string, chave = alvoId, motivo: string | null = null) => {
  const { valores, empresaId } = valoresDoAlvo(DECLARACAO, alvoId, cadastros, daEmissao)
  const alvo = { id: alvoId, nome: cadastros.colaborador.get(alvoId)!.nome }
  return { chave, pedido: { modeloId, modeloVersao: 1, empresaId, alvo, valores, motivo } }
}

let modeloId = ''
beforeAll(async () => {
  // The server checks the person and the company against its own records, so both must be stored
  // there. The id goes in the path and is left out of the body.
  for (const { id, ...pessoa } of cadastros.colaboradores) await banco.gravar(`${RAIZ}/funcionarios/${id}`, pessoa)
  for (const { id, ...empresa } of cadastros.empresas) await banco.gravar(`${RAIZ}/empresas/${id}`, empresa)
  // A null id with versaoAnterior 0 creates the model, which becomes version 1, the version that
  // itemDe asks for.
  const novo = { id: null, versaoAnterior: 0, nota: 'Publicado', autor: MARTA }
  modeloId = (await gravarModeloDeDocumento({ ...novo, modelo: DECLARACAO })).id
})

test('os valores de cada alvo vêm do registro dele e dos que se ligam a ele', () => {
  const de = (alvo: ModeloDeDocumento['alvo'], id: string) =>
    valoresDoAlvo({ ...DECLARACAO, alvo }, id, cadastros, daEmissao)
  const bia = de('colaborador', 'bia')
  // The first allocation, l1, supplies the posto even though Norte is inactive, and the client
  // comes through that posto.
  expect(bia.valores).toMatchObject({ 'posto.nome': 'Norte', 'cliente.nome': 'Aurora', 'empresa.nome': 'Beta' })
  expect(de('colaborador', 'ana')).toMatchObject({ empresaId: 'e1', faltam: ['colaborador.rg'] })
  // Do contrato do posto só se tira a empresa.
  expect(de('posto', 'p1')).toMatchObject({ empresaId: 'e2', valores: { 'contrato.numero': '' } })
  // A client belongs to no company, so there is none to deduce.
  expect(de('cliente', 'c1').empresaId).toBeNull()
  expect(candidatosDoAlvo('colaborador', cadastros).map(({ nome, detalhe }) => `${nome}: ${detalhe}`)).toEqual([
    'Ana: ',
    'Bia: Porteira · Norte',
  ])
  expect(candidatosDoAlvo('contrato', cadastros)[0]).toMatchObject({
    nome: '7 · Aurora',
    empresa: 'Beta',
    situacao: 'Ativo',
  })
})

test('o papel diz o que vale no dia: o valor, o cliente e a empresa marcados para depois ainda não', () => {
  const ate = '2026-12-31'
  // In force until 31 December: R$ 40.000,00, client c1 and company e2. The top-level fields
  // already hold what comes afterwards. Amounts are in centavos, so 40_000_00 is forty thousand
  // reais.
  const k1 = {
    id: 'k1',
    numero: '7',
    clienteId: 'c2',
    empresaId: 'e1',
    valorMensalCentavos: 42_400_00,
    anteriores: [
      { campo: 'valorMensalCentavos', ate, valor: 40_000_00 },
      { campo: 'clienteId', ate, valor: 'c1' },
      { campo: 'empresaId', ate, valor: 'e2' },
    ],
  } as unknown as Contrato
  const p1 = { id: 'p1', nome: 'Sul', clienteId: 'c2', anteriores: [{ campo: 'clienteId', ate, valor: 'c1' }] }
  const bia = { id: 'bia', nome: 'Bia', empresaId: 'e1', empresasAnteriores: [{ empresaId: 'e2', ultimoDia: ate }] }
  // Spreading records that are already prepared works because prepararCadastros writes its own day
  // and maps after the spread. The k2 copy keeps the same earlier values but starts on 1 February
  // 2027, after they end.
  const marcados = prepararCadastros(
    {
      ...cadastros,
      colaboradores: [bia as Funcionario],
      postos: [p1 as Posto],
      clientes: [...cadastros.clientes, { id: 'c2', nome: 'Boreal', cnpj: '2' }],
      contratos: [k1, { ...k1, id: 'k2', numero: '8', vigenciaInicio: '2027-02-01' }],
    },
    daEmissao.hojeISO,
  )
  const de = (alvo: ModeloDeDocumento['alvo'], id: string) =>
    valoresDoAlvo({ ...DECLARACAO, alvo }, id, marcados, daEmissao)
  // On 27 December the earlier values still hold, so the new amount, client and company must not
  // show.
  expect(de('contrato', 'k1')).toMatchObject({
    empresaId: 'e2',
    valores: { 'contrato.valor': 'R$ 40.000,00', 'cliente.nome': 'Aurora' },
  })
  expect(de('posto', 'p1').valores['cliente.nome']).toBe('Aurora')
  // O que ainda não começou é como vai começar.
  expect(de('contrato', 'k2').valores).toMatchObject({ 'contrato.valor': 'R$ 42.400,00', 'cliente.nome': 'Boreal' })
  // The same contract data gives two names: k1 is read on 27 December, under Aurora, and k2 on its
  // first day, 1 February, under Boreal.
  expect(candidatosDoAlvo('contrato', marcados).map(({ nome }) => nome)).toEqual(['7 · Aurora', '8 · Boreal'])
  // Only Sul is among these postos, so Bia's client comes from it, as it stands on the day.
  expect(candidatosDoAlvo('colaborador', marcados)[0]).toMatchObject({ empresa: 'Beta', cliente: 'Aurora' })
})

// Opening filters are a starting point computed from the candidates: Beta is preselected for
// people, because some candidate has it, but not for clients, whose empresa is blank. Preselecting
// it there would leave the list empty.
test('o papel que uma empresa assina começa pela gente dela; o de cliente, que não é de nenhuma, por todos', () => {
  const ofertas = (alvo: 'colaborador' | 'cliente', quemAssina?: string) => {
    const candidatos = candidatosDoAlvo(alvo, cadastros)
    return procurarAlvos(alvo, candidatos, filtrosAoAbrir(candidatos, quemAssina)).map(({ nome }) => nome)
  }
  expect(ofertas('colaborador', 'Beta')).toEqual(['Bia'])
  expect(ofertas('colaborador')).toEqual(['Ana', 'Bia'])
  expect(ofertas('cliente', 'Beta')).toEqual(['Aurora'])
})

test('com uma empresa escolhida no cabeçalho, só se oferece o que é dela, e o que não é de nenhuma', () => {
  // Lets through whatever has no company, which is why clients and postos without a contract
  // remain on offer.
  const daAlfa = (empresaId?: string | null) => !empresaId || empresaId === 'e1'
  const oferecidos = (alvo: ModeloDeDocumento['alvo']) =>
    candidatosDoAlvo(alvo, cadastros, daAlfa).map(({ nome }) => nome)
  expect(oferecidos('colaborador')).toEqual(['Ana'])
  expect(oferecidos('contrato')).toEqual([])
  // Sul is left out through its contract k1, which belongs to e2; Norte has no contract and
  // therefore no company to fail on.
  expect(oferecidos('posto')).toEqual(['Norte'])
  expect(oferecidos('cliente')).toEqual(['Aurora'])
})

test('quem já saiu se acha pelo nome, e não vem junto de quem se marca pelo cargo', () => {
  // All three share the cargo, so a search for it tells apart a match by name from a match by
  // cargo. The id doubles as the name.
  const pessoa = (id: string, status: string) => ({ id, nome: id, status, cargo: 'Vigilante' }) as Funcionario
  const pessoas = candidatosDoAlvo(
    'colaborador',
    prepararCadastros(
      {
        ...cadastros,
        colaboradores: [pessoa('Ana Lima', 'Desligado'), pessoa('Ana Sá', 'Ativo'), pessoa('Rui', 'Desligado')],
      },
      daEmissao.hojeISO,
    ),
  )
  // A null situacao means the user has not chosen one, whereas an empty string means every
  // situation.
  const achar = (busca: string, situacao: string | null = null) =>
    procurarAlvos('colaborador', pessoas, { busca, empresa: '', cliente: '', posto: '', funcao: '', situacao }).map(
      ({ nome }) => nome,
    )
  expect(achar('')).toEqual(['Ana Sá'])
  // The name brings in Ana Lima, who has left, but after Ana Sá, although alphabetical order would
  // put her first.
  expect(achar('ana')).toEqual(['Ana Sá', 'Ana Lima'])
  expect(achar('rui')).toEqual(['Rui'])
  // All three match by cargo, yet only the one still working appears; otherwise ticking everyone
  // found would include those who left.
  expect(achar('vigilante')).toEqual(['Ana Sá'])
  // A situation picked by hand holds even against a match by name.
  expect(achar('rui', 'Trabalhando')).toEqual([])
  expect(achar('vigilante', '')).toHaveLength(3)
})

test('a leva se numera em ordem, para na primeira recusa, e repetida não gasta outro número', async () => {
  // Ana's entry has gaps and no motivo, so it is refused and the third entry is not attempted.
  // Only Bia's first request gets a number.
  const leva = [itemDe(modeloId, 'bia'), itemDe(modeloId, 'ana'), itemDe(modeloId, 'bia', 'outra')]
  const { emitidos, falha } = await emitirDocumentos(DECLARACAO, leva, MARTA)
  expect(emitidos.map(({ numero }) => numero)).toEqual([1])
  expect(fraseDaEmissao(emitidos, null, falha)).toBe(
    'Documento nº 1 emitido. Os outros não saíram: Faltam dados: Colaborador: RG.',
  )
  // Bia's entry goes again with the same chave and gets number 1 back; Ana, now with a motivo for
  // her gap, takes number 2.
  const comMotivo = [leva[0]!, itemDe(modeloId, 'ana', 'ana', 'Ela traz o RG amanhã')]
  const juntos = await emitirDocumentos(DECLARACAO, comMotivo, MARTA)
  expect(fraseDaEmissao(juntos.emitidos, null, null)).toBe('2 documentos emitidos, do nº 1 ao 2.')

  // The page builds its own copy of the record to print at once, so it has to equal what the
  // server stored, field by field, apart from the id.
  for (const { id, ...naPagina } of juntos.emitidos) {
    const { id: _, ...guardado } = (await banco.ler<DocumentoEmitido>(`${RAIZ}/documentos_emitidos/${id}`))!
    expect(guardado).toEqual(naPagina)
  }
  // Bia left motivo unanswered and still has no gaps, since that question is not obligatory.
  const [daBia, daAna] = juntos.emitidos
  expect(daBia).toMatchObject({ lacunas: [], motivoDasLacunas: null, empresaId: 'e2' })
  // An exact match, to prove that only values the model uses are kept: posto and client are known
  // but absent, and the blank motivo is dropped. The cargo stays because a condition reads it,
  // even though it is never printed.
  expect(daBia!.valores).toEqual({
    'documento.numero': '1',
    'colaborador.nome': 'Bia',
    'colaborador.rg': '22',
    'colaborador.cargo': 'Porteira',
    'empresa.nome': 'Beta',
  })
  expect(daAna).toMatchObject({ lacunas: ['colaborador.rg'], motivoDasLacunas: 'Ela traz o RG amanhã' })

  // The callback supplies today's company name and logo. The name must lose to the one saved in
  // each document, while the logo is still used.
  const papel = papelDosEmitidos(juntos.emitidos, () => ({ empresa: 'Grupo', cor: '#123456', logoDataUrl: LOGO }))
  expect(papel).toContain('Declaração nº 2')
  // Ana's missing RG prints as a line of 22 underscores to be filled in by pen.
  expect(papel).toContain(`Ana, RG ${'_'.repeat(22)}, de Alfa.`)
  expect(papel).not.toContain('base64')
  // A empresa mudou de nome depois: o papel continua em nome de quem o emitiu.
  expect(papel).not.toContain('Grupo')
  expect(papel).toContain('CNPJ 11.222.333/0001-81')
  // The logo goes in as a blob URL instead of repeated base64 text, and the whole batch shares a
  // single one.
  expect(new Set(papel.match(/src="blob:[^"]+"/g)).size).toBe(1)
})

test('o servidor recusa o modelo que mudou, o que não está publicado e o que é de outra empresa', async () => {
  const gravar = (modelo: ModeloDeDocumento, versaoAnterior: number) =>
    gravarModeloDeDocumento({ id: modeloId, modelo, versaoAnterior, nota: '', autor: MARTA })
  // The entry asks for version 1 by default. Reusing the chave 'nova' works because every attempt
  // here is refused, so no document ever exists under it.
  const emitir = async (item = itemDe(modeloId, 'bia', 'nova')) =>
    (await emitirDocumentos(DECLARACAO, [item], MARTA)).falha
  // From here the user may act for e1 only, while Bia and her document belong to e2.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: { empresasPermitidas: ['e1'] } })
  expect(await emitir()).toBe('A empresa deste documento não existe mais, ou não é uma das suas.')
  // The request now claims e1, which the user may use, but Bia's stored record says e2. The server
  // must go by the record and not by what the page sends.
  const disfarcado = itemDe(modeloId, 'bia', 'nova')
  disfarcado.pedido.empresaId = 'e1'
  expect(await emitir(disfarcado)).toBe('Bia não existe mais, ou não é dos seus.')
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: {} })
  // Identical content still makes version 2, so a request for version 1 is out of date.
  await gravar(DECLARACAO, 1)
  expect(await emitir()).toMatch(/^O modelo mudou/)
  // The request is out of date here too, yet the answer is that the model is not published: that
  // reason comes first.
  await gravar({ ...DECLARACAO, situacao: 'rascunho' }, 2)
  expect(await emitir()).toBe('Este modelo não está publicado.')
  // One version from the initial publication and two from this test. Any version stored by an
  // earlier test would change this count.
  expect(await banco.buscar(`${RAIZ}/modelos_documentos_versoes`)).toHaveLength(3)
})

test('quem grava por cima de uma versão que não viu é avisado de quem a gravou, e nada se perde', async () => {
  const novo = { id: null, modelo: DECLARACAO, versaoAnterior: 0, nota: '', autor: MARTA }
  const { id } = await gravarModeloDeDocumento(novo)
  // Both calls say they started from version 1. The first makes version 2, so the second is
  // working from a version that is no longer the latest.
  const depois = (rodape: string) =>
    gravarModeloDeDocumento({ ...novo, id, modelo: { ...DECLARACAO, rodape }, versaoAnterior: 1 })
  await depois('Ponto facultativo na sexta')
  // Changes the name directly, so that the message can be seen to take it from the stored model
  // and not from the current user.
  await banco.atualizar(`${RAIZ}/modelos_documentos/${id}`, { atualizadoPor: 'Rui' })
  await expect(depois('Todos trabalham na sexta')).rejects.toThrow(
    'Rui gravou este modelo enquanto você o editava. Copie o seu texto, abra o modelo de novo e refaça a mudança.',
  )
  expect(await banco.ler(`${RAIZ}/modelos_documentos/${id}`)).toMatchObject({
    versao: 2,
    rodape: 'Ponto facultativo na sexta',
  })
  // Only the creation and the first change: the refused write leaves no version behind.
  expect(await banco.buscar(`${RAIZ}/modelos_documentos_versoes`, { filtros: [['modeloId', '==', id]] })).toHaveLength(
    2,
  )
})

test.each([
  ['só consulta', { acoes: { inserir: false, editar: false, excluir: false } }, /não tem permissão/],
  ['cuida de outra empresa', { empresasPermitidas: ['e1'] }, /não é uma das suas/],
])('quem %s não emite, não muda, não arquiva nem toma para si um modelo', async (_, permissoes, porque) => {
  // Stored directly, because the RH user is about to lose the rights needed to create it. With
  // alvo 'nenhum' there is no person to check, so any refusal comes from the permissions or the
  // company.
  const daBeta = { ...DECLARACAO, alvo: 'nenhum' as const, empresaId: 'e2', versao: 1 }
  await banco.gravar(`${RAIZ}/modelos_documentos/da-beta`, daBeta)
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes })
  const gravar = (mudanca: Partial<ModeloDeDocumento>) =>
    gravarModeloDeDocumento({
      id: 'da-beta',
      modelo: { ...DECLARACAO, empresaId: 'e2', ...mudanca },
      versaoAnterior: 1,
      nota: '',
      autor: MARTA,
    })
  // Moving the model to e1 is the subtle one: in the second case the user may act for e1, so the
  // company already stored must be checked as well as the new one.
  for (const mudanca of [{ rodape: 'outro' }, { situacao: 'arquivado' as const }, { empresaId: 'e1' }])
    await expect(gravar(mudanca)).rejects.toMatchObject({ code: 'permission-denied' })
  const pedido = { modeloId: 'da-beta', modeloVersao: 1, empresaId: 'e2', alvo: { id: null, nome: '' }, valores: {} }
  // The row's label serves as chave, so the two cases do not share a request.
  const { falha } = await emitirDocumentos(daBeta, [{ chave: _, pedido: { ...pedido, motivo: null } }], MARTA)
  expect(falha).toMatch(porque)
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: {} })
})

test('um modelo guardado sem número de versão também se emite', async () => {
  // Goes around gravarModeloDeDocumento, which would have given it a version number. A request for
  // version 1 must then be accepted.
  await banco.gravar(`${RAIZ}/modelos_documentos/antigo`, DECLARACAO)
  expect(await emitirDocumentos(DECLARACAO, [itemDe('antigo', 'bia', 'do antigo')], MARTA)).toMatchObject({
    falha: null,
    emitidos: [{ modeloVersao: 1 }],
  })
})

test('nenhuma página apaga um modelo, mexe numa versão ou escreve um documento emitido', async () => {
  const [versao] = await banco.buscar(`${RAIZ}/modelos_documentos_versoes`)
  // These go through the page's own connection, as the signed-in user, so it is the access rules
  // that answer. The version with someone else's porUid checks that authorship cannot be made up.
  const recusadas = [
    apagarDocumento(docDoAmbiente('modelos_documentos', modeloId)),
    atualizarDocumento(docDoAmbiente('modelos_documentos_versoes', versao!.id), { nota: 'outra' }),
    gravarDocumento(docDoAmbiente('modelos_documentos_versoes', 'x'), { modeloId, porUid: 'outra pessoa' }),
    gravarDocumento(docDoAmbiente('documentos_emitidos', 'x'), { numero: 99 }),
  ]
  const negado = { code: 'permission-denied' }
  // The four writes are already under way, and each gets its expectation in the same pass, so no
  // rejection is left unhandled while another is awaited.
  await Promise.all(recusadas.map(recusada => expect(recusada).rejects.toMatchObject(negado)))
})

test('apagada a pessoa, ficam o número, o dia e quem emitiu', async () => {
  // A second page signed in as Admin does the erasing, and it is closed even if an expectation
  // fails.
  const admin = await abrirPagina(servidor, 'Admin')
  onTestFinished(() => admin.fechar())
  type Ficha = typeof import('@/cadastro/servidor/fichaDeColaborador.funcao')
  const naFicha = noServidor<Ficha>('fichaDeColaborador', { nuvem: admin.nuvem })
  expect(
    await naFicha({ orgId: 'alfa', acao: 'apagarTudo', fichaId: 'ana', motivo: 'pedido da pessoa' }),
  ).toMatchObject({ ok: true, esvaziados: 1 })
  // Number 2 is the document issued to Ana in the batch test; esvaziados: 1 above confirms that it
  // is the only one of hers.
  const [daAna] = await banco.buscar<DocumentoEmitido>(`${RAIZ}/documentos_emitidos`, {
    filtros: [['numero', '==', 2]],
  })
  expect(daAna).toMatchObject({ numero: 2, emitidoPor: MARTA, alvo: { tipo: 'colaborador' } })
  // The motivo has to go as well as the name, since free text can speak of the person.
  expect(JSON.stringify(daAna)).not.toMatch(/"Ana"|amanhã/)
})

test('o que mudou de uma versão para outra', () => {
  const [a, b] = DECLARACAO.blocos as [ModeloDeDocumento['blocos'][0], ModeloDeDocumento['blocos'][0]]
  const mudancas = (mudanca: Partial<ModeloDeDocumento>) =>
    mudancasEntreVersoes(DECLARACAO, { ...DECLARACAO, ...mudanca })
  // Blocks are compared by content, so a new id alone is no change.
  expect(mudancas({ blocos: [{ ...a, id: 'novo' }, b] })).toEqual([])
  // Same number of blocks in another order: reported as changed text, not as blocks added or
  // removed.
  expect(mudancas({ blocos: [b, a], situacao: 'rascunho' })).toEqual(['voltou a rascunho', 'texto dos blocos'])
  // Four blocks against two gives '2 blocos a mais', and removing the only question is reported as
  // 'perguntas'.
  expect(mudancas({ nome: 'X', vias: 2, blocos: [a, b, a, b], campos: [] })).toEqual([
    'nome: de "Declaração" para "X"',
    '2 vias',
    '2 blocos a mais',
    'perguntas',
  ])
})
