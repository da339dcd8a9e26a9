/*
 * Exercises the implantation actions from end to end, through signed-in pages that call the server
 * function, and checks what ends up in the database. All tests share one server and one clock, and
 * they run in order: the client `dois` is filled by the second test, decided on by the third and
 * closed by the last, so those can't run alone or be swapped. The other clients are each seeded
 * inside their own test. The usual path is to seed the register, start the implantation, finish
 * the areas with answers, check them, and then decide item by item.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { ErroDaNuvem } from '@nuvem/comum/erros'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { criarConta } from '@/contador/paraTestes'
import { SOLICITACOES } from '@/contador/pedidos/solicitacao'
import {
  APLICACOES_DA_IMPLANTACAO,
  type AplicacaoDaImplantacao,
  caminhoDaImplantacao,
  caminhoDaResposta,
  LINKS_DA_IMPLANTACAO,
  type ResumoDaImplantacao,
} from '../colecoes'
import { listaRespondida, terminarAsAreas } from '../paraTestes'
import type { AreaDaImplantacao, RespostaDaImplantacao, Valores } from '../tipos'
import { CADASTRO_INTEIRO } from './etapas'

// Only `Date` is faked, so timers stay real and the server's waits still end. The day matters
// below: it is where 2026-12-28 and the month 2026-12 in the expected values come from.
vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: new Date('2026-12-28T15:00:00Z') })
afterAll(() => vi.useRealTimers())

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const abertas: PaginaDeTeste[] = []
afterAll(() => Promise.all(abertas.map(pagina => pagina.fechar())))

/**
 * Creates an account with the given marks, signs it in on a page of its own and returns the caller
 * for the action. Separate pages let two accounts stay signed in at once; each is kept in
 * `abertas` to be closed at the end.
 */
async function entrar(email: string, marcas: Record<string, string | true>) {
  const { senha } = await criarConta(servidor, email, marcas)
  const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
  abertas.push(pagina)
  await pagina.nuvem.autenticacao.entrar(email, senha)
  return noServidor<typeof import('./servidor/implantacaoAcao.funcao')>('implantacaoAcao', { nuvem: pagina.nuvem })
}
const pedir = await entrar('equipe@plataforma.example', { equipe: true })
/**
 * Gives the error message, or null if the request was accepted, so an expected refusal that
 * doesn't happen fails the comparison instead of passing unnoticed.
 */
const recusa = (pedido: Promise<unknown>) => pedido.then(() => null).catch((erro: ErroDaNuvem) => erro.message)

const unica = (valores: Valores): RespostaDaImplantacao => ({ forma: 'unica', valores })
const ENDERECO = { cep: '20040002', logradouro: 'Rua A', numero: '10', cidade: 'Recife', uf: 'PE' }

/**
 * Keyed by question and item with a slash, as in `empresas/a`; the document ids used to decide
 * join client, question and item with underscores, as in `dois_empresas_a`.
 */
async function aplicacoes(orgId: string) {
  const todas = await banco.buscar<AplicacaoDaImplantacao>(APLICACOES_DA_IMPLANTACAO, {
    filtros: [['orgId', '==', orgId]],
  })
  return new Map(todas.map(aplicacao => [`${aplicacao.perguntaId}/${aplicacao.item}`, aplicacao]))
}
/**
 * Checks one area after the other, not in parallel, because the order changes the result: a record
 * may have to wait for another that a later area brings in.
 */
const conferir = async (orgId: string, ...setores: AreaDaImplantacao[]) => {
  for (const setor of setores) await pedir({ acao: 'conferir', orgId, setor })
}

test('iniciar duas vezes é uma implantação só, e quem atende outro cliente não a vê', async () => {
  await banco.gravar('orgs/um', { nome: 'Um' })
  // Sent together so that the two starts compete. Six links are the unified one plus one for each
  // of the five areas; a second start must not add to them.
  await Promise.all([pedir({ acao: 'iniciar', orgId: 'um' }), pedir({ acao: 'iniciar', orgId: 'um' })])
  expect(await banco.contar(LINKS_DA_IMPLANTACAO, { filtros: [['orgId', '==', 'um']] })).toBe(6)
  expect(await recusa(pedir({ acao: 'conferir', orgId: 'um', setor: 'dp' }))).toBe(
    'O cliente ainda não terminou esta área.',
  )
  // Here `equipe` holds a client's id instead of true, which limits the account to that client.
  const deOutro = await entrar('so-dois@plataforma.example', { equipe: 'dois', orgId: 'dois' })
  expect(await recusa(deOutro({ acao: 'copiarLink', orgId: 'um', setor: 'dp' }))).toBe('Você não atende este cliente.')
})

test('o que se respondeu entra no sistema: cria, completa o vazio e espera decisão do que é diferente', async () => {
  const orgId = 'dois'
  const raiz = `orgs/${orgId}`
  await banco.gravar(raiz, { nome: 'Dois' })
  // Covers three cases in one record: a name differing only in capitals, a phone that differs from
  // the answer, and an email and address that are empty.
  await banco.gravar(`${raiz}/empresas/alfa`, { nome: 'ALFA LTDA', cnpj: '11222333000181', telefone: '(21) 3333-4444' })
  // The CPF is stored with punctuation while the answer has bare digits, so finding this person
  // depends on comparing digits. The salary differs from the answer's 180_000 and has to wait for
  // a decision.
  await banco.gravar(`${raiz}/funcionarios/ana`, {
    nome: 'Ana',
    cpf: '529.982.247-25',
    status: 'Ativo',
    salarioCentavos: 150_000,
  })
  // A contract history whose latest change already sets a salary. The next test needs it to see
  // that a decided salary enters the history as well as the main field.
  const mudou = { aPartirDe: '2025-05-01', muda: { salarioCentavos: 200_000 }, antes: { salarioCentavos: 190_000 } }
  await banco.gravar(`${raiz}/funcionarios/dora`, {
    nome: 'Dora',
    cpf: '39053344705',
    status: 'Ativo',
    admissao: '2024-01-10',
    salarioCentavos: 200_000,
    vigenciasContratuais: [{ ...mudou, dtEf: null, motivo: 'outro', por: null, porNome: null, em: '2025-05-01' }],
  })
  await pedir({ acao: 'iniciar', orgId })
  // Item `c` repeats the CNPJ of `a`, and `f2` gives a role without its accent and no salary, so
  // both must be filled in from the answered role.
  await terminarAsAreas(servidor, orgId, {
    empresas: listaRespondida({
      a: { nome: 'Alfa Ltda', cnpj: '11222333000181', telefone: '2199998888', email: 'oi@alfa.com', ...ENDERECO },
      b: { nome: 'Beta', cnpj: '11444777000161', ...ENDERECO },
      c: { nome: 'Alfa de novo', cnpj: '11222333000181', ...ENDERECO },
    }),
    ponto: unica({ tolerancia: 10, intervalo: 60 }),
    cargos: listaRespondida({ v: { nome: 'Vigilante', salario: 210_000 }, m: { nome: 'Mecânico', salario: 300_000 } }),
    funcionarios: listaRespondida({
      f1: {
        nome: 'Ana',
        cpf: '52998224725',
        empresa: 'a',
        cargo: 'Vigilante',
        admissao: '2024-01-10',
        salario: 180_000,
      },
      f3: { nome: 'Dora', cpf: '39053344705', empresa: 'a', salario: 210_000 },
      f2: { nome: 'Caio', cpf: '11144477735', empresa: 'b', cargo: 'mecanico', admissao: '2024-01-10' },
    }),
    clientes: listaRespondida({ c1: { nome: 'Condomínio', pessoa: 'PJ', cnpj: '11444777000161' } }),
    postos: listaRespondida({ p1: { nome: 'Portaria', cliente: 'c1', fechaNoFeriado: true, ...ENDERECO } }),
    efetivo: listaRespondida({
      e1: { posto: 'p1', funcao: 'Vigia', quantidade: 2, escala: '12x36', entrada: '07:00', saida: '19:00' },
    }),
    cobranca: listaRespondida({ k1: { cliente: 'c1', emails: ['fin@condominio.com'] } }),
  })

  // People are checked before companies on purpose: the company of `f1` has no checked answer yet,
  // so the item waits and says for what. The count stays at the two people seeded above, which
  // shows that `f2` was not created either.
  await conferir(orgId, 'dp', 'financeiro')
  const esperam = await aplicacoes(orgId)
  expect(esperam.get('funcionarios/f1')).toMatchObject({
    situacao: 'espera',
    motivo: 'Espera "Alfa Ltda" entrar no sistema.',
  })
  expect(await banco.contar(`${raiz}/funcionarios`)).toBe(2)

  // Once the companies are in, the waiting people go through without their area being checked
  // again.
  await conferir(orgId, 'empresas', 'operacao', 'fiscal')
  const alfa = await banco.ler<Empresa>(`${raiz}/empresas/alfa`)
  // The filled phone stays as it was, while the empty email and address are completed from the
  // answer.
  expect(alfa).toMatchObject({ nome: 'ALFA LTDA', telefone: '(21) 3333-4444', emailContato: 'oi@alfa.com' })
  expect(alfa?.enderecoPartes?.municipio).toBe('Recife')
  const empresas = await banco.buscar<Empresa>(`${raiz}/empresas`)
  const beta = empresas.find(({ nome }) => nome === 'Beta')
  // Two companies, not three: the repeated CNPJ creates none. The new one gets its CNPJ formatted
  // and starts active.
  expect([empresas.length, beta?.cnpj, beta?.ativo]).toEqual([2, '11.444.777/0001-61', true])

  const pessoas = await banco.buscar<Funcionario>(`${raiz}/funcionarios`)
  expect(pessoas.find(({ id }) => id === 'ana')).toMatchObject({ empresaId: 'alfa', salarioCentavos: 150_000 })
  // The spelling and the 300_000 come from the role's answer, and the company is the record just
  // created for item `b`.
  expect(pessoas.find(({ nome }) => nome === 'Caio')).toMatchObject({
    empresaId: beta?.id,
    cargo: 'Mecânico',
    salarioCentavos: 300_000,
    status: 'Ativo',
  })
  const dp = await banco.ler<{ cargos: { nome: string }[]; toleranciaAtrasoMin: number }>(`${raiz}/config/dp`)
  expect(dp?.toleranciaAtrasoMin).toBe(10)
  // Porteiro is in no answer and was not seeded here, so it shows that the list keeps roles the
  // system brings by itself. Vigilante receives its salary without being duplicated, and Mecânico
  // comes after them.
  expect(dp?.cargos.filter(({ nome }) => /vigilante|mecânico|porteiro/i.test(nome))).toEqual([
    expect.objectContaining({ nome: 'Vigilante', salarioBaseCentavos: 210_000 }),
    expect.objectContaining({ nome: 'Porteiro' }),
    expect.objectContaining({ nome: 'Mecânico', salarioBaseCentavos: 300_000 }),
  ])
  // The staffing answer has no record of its own: it ends up inside the post, in `previstos`.
  const [posto] = await banco.buscar<Record<string, unknown>>(`${raiz}/postos`)
  expect(posto).toMatchObject({
    municipio: 'Recife',
    fechaNoFeriado: true,
    previstos: [{ funcao: 'Vigia', quantidade: 2 }],
  })
  // The client was created from the answers too, so its id is known only through the post that
  // points to it.
  expect(await banco.ler(`${raiz}/contatos_dos_clientes/${posto?.clienteId}`)).toMatchObject({
    contatosPorSetor: { financeiro: { contatos: [{ email: 'fin@condominio.com' }] } },
  })

  const todas = await aplicacoes(orgId)
  // One item per compared field plus one for the whole record. Only the phone had a different
  // value, so it alone waits; `aplicada` marks the two that were empty.
  const situacoes = Object.fromEntries(todas.get('empresas/a')!.itens.map(({ campo, situacao }) => [campo, situacao]))
  expect(situacoes).toEqual({
    [CADASTRO_INTEIRO]: 'igual',
    nome: 'igual',
    cnpj: 'igual',
    telefone: 'aguardando',
    emailContato: 'aplicada',
    enderecoPartes: 'aplicada',
  })
  expect(todas.get('empresas/c')?.itens).toMatchObject([{ situacao: 'documento-repetido' }])
  const trilha = await banco.buscar<{ modoSuporte?: boolean }>(`${raiz}/logs`)
  // Everything written to the client's trail must carry the support mark, since it was the
  // platform's team that acted and not the client.
  expect(trilha.length > 5 && trilha.every(({ modoSuporte }) => modoSuporte)).toBe(true)

  // Conferido de novo, ou pedido outra vez, nada se repete.
  await pedir({ acao: 'aplicar', orgId })
  // The log count is the proof: a second run that wrote any field again would leave another entry.
  expect(await banco.contar(`${raiz}/logs`)).toBe(trilha.length)
})

// Starts from the records and pending items that the previous test left in `dois`.
test('usar, manter e desfazer deixam no sistema exatamente o que se decidiu', async () => {
  const orgId = 'dois'
  const empresa = `orgs/${orgId}/empresas/alfa`
  // `replace` with a plain string changes the first slash only, which is enough because each key
  // has one.
  const decidir = (item: string, campo: string, decisao: 'usar' | 'manter' | 'desfazer') =>
    pedir({ acao: 'decidir', orgId, aplicacaoId: `${orgId}_${item.replace('/', '_')}`, campo, decisao })
  const telefone = async () => (await banco.ler<Empresa>(empresa))?.telefone

  await decidir('empresas/a', 'telefone', 'usar')
  expect(await telefone()).toBe('(21) 9999-8888')
  // Undoing brings back the value that was there before the decision, and the item can then be
  // used again.
  await decidir('empresas/a', 'telefone', 'desfazer')
  expect(await telefone()).toBe('(21) 3333-4444')

  // The register changes after the comparison. The first `usar` is refused and shows the current
  // value; repeated, it goes through, because whoever decides has now seen what would be replaced.
  await banco.atualizar(empresa, { telefone: '(21) 5555-6666' })
  expect(await recusa(decidir('empresas/a', 'telefone', 'usar'))).toContain('mudou para "(21) 5555-6666"')
  await decidir('empresas/a', 'telefone', 'usar')
  // Changed by hand after the answer was used, so undoing would put back an old value over a newer
  // one and is refused.
  await banco.atualizar(empresa, { telefone: '(21) 7777-8888' })
  expect(await recusa(decidir('empresas/a', 'telefone', 'desfazer'))).toContain('desfazer apagaria a correção')

  // Keeping is a final decision: a later `usar` on the same item is refused and the salary remains
  // 150_000.
  await decidir('funcionarios/f1', 'salarioCentavos', 'manter')
  expect(await recusa(decidir('funcionarios/f1', 'salarioCentavos', 'usar'))).toBe('Outra pessoa já decidiu este item.')
  expect((await banco.ler<Funcionario>(`orgs/${orgId}/funcionarios/ana`))?.salarioCentavos).toBe(150_000)

  // A folha paga pelo histórico do contrato: é nele que o salário novo tem de entrar.
  await decidir('funcionarios/f3', 'salarioCentavos', 'usar')
  const dora = await banco.ler<Funcionario>(`orgs/${orgId}/funcionarios/dora`)
  // The main field and the newest history entry must agree, and the new entry takes effect on the
  // day of the decision.
  expect([dora?.salarioCentavos, dora?.vigenciasContratuais?.at(-1)]).toMatchObject([
    210_000,
    { aPartirDe: '2026-12-28', muda: { salarioCentavos: 210_000 } },
  ])

  const cargos = async () => (await banco.ler<{ cargos: { nome: string }[] }>(`orgs/${orgId}/config/dp`))?.cargos ?? []
  const quantos = (await cargos()).length
  // The role entered by itself as an addition to a list, so undoing removes that one element;
  // using it again puts it back at the end.
  await decidir('cargos/m', 'cargos', 'desfazer')
  expect((await cargos()).length).toBe(quantos - 1)
  await decidir('cargos/m', 'cargos', 'usar')
  expect((await cargos()).at(-1)?.nome).toBe('Mecânico')

  const [posto] = await banco.buscar(`orgs/${orgId}/postos`)
  // A record deleted in the system is not recreated by applying again: the item becomes `apagado`
  // and waits. Deciding to use it creates the post anew, with its planned staffing of 2 included.
  await banco.apagar(`orgs/${orgId}/postos/${posto!.id}`)
  await pedir({ acao: 'aplicar', orgId })
  expect((await aplicacoes(orgId)).get('postos/p1')?.itens).toMatchObject([{ situacao: 'apagado' }])
  await decidir('postos/p1', CADASTRO_INTEIRO, 'usar')
  expect(await banco.buscar(`orgs/${orgId}/postos`)).toMatchObject([
    { nome: 'Portaria', previstos: [{ quantidade: 2 }] },
  ])
})

test('não entra sozinho o que o cadastro já diz de outra forma, nem o que o cliente ainda não sabe', async () => {
  const orgId = 'quatro'
  const raiz = `orgs/${orgId}`
  // Same city as the answer but another street, and with an `ibge` code, which the answer doesn't
  // bring.
  const deAntes = { cep: '20040002', logradouro: 'Rua B', municipio: 'Recife', uf: 'PE', ibge: '2611606' }
  await banco.gravar(raiz, { nome: 'Quatro' })
  // This company has its address only as free text, with no parts. The empty parts must not be
  // taken for an empty address, or the text would be overwritten without anyone deciding.
  await banco.gravar(`${raiz}/empresas/alfa`, { nome: 'Alfa', cnpj: '11222333000181', endereco: 'Rua Velha, 1' })
  await banco.gravar(`${raiz}/empresas/beta`, { nome: 'Beta', cnpj: '11444777000161', enderecoPartes: deAntes })
  // With no CNPJ on either side, the client can be matched only by name; the post below already
  // has a city that differs from the answer.
  await banco.gravar(`${raiz}/clientes/c`, { nome: 'Condomínio', cnpj: '' })
  await banco.gravar(`${raiz}/postos/p`, { nome: 'Portaria', clienteId: 'c', uf: 'PE', municipio: 'Olinda' })
  await pedir({ acao: 'iniciar', orgId })
  const alfa = { nome: 'Alfa', cnpj: '11222333000181', ...ENDERECO }
  await terminarAsAreas(servidor, orgId, {
    empresas: listaRespondida({ a: alfa, b: { nome: 'Beta', cnpj: '11444777000161', ...ENDERECO }, c: alfa }),
    // A mesma empresa escrita duas vezes: quem é da segunda entra na mesma.
    funcionarios: listaRespondida({ f: { nome: 'Ana', cpf: '52998224725', empresa: 'c', cargo: 'Vigia' } }),
    clientes: listaRespondida({ c1: { nome: 'Condomínio', pessoa: 'PJ' } }),
    postos: listaRespondida({ p1: { nome: 'Portaria', cliente: 'c1', ...ENDERECO } }),
    ponto: unica({ tolerancia: 30, intervalo: 60 }),
    cobranca: listaRespondida({ k: { cliente: 'c1', emails: ['rita@c.com', 'novo@c.com'] } }),
  })
  const rita = { email: 'rita@c.com', nome: 'Rita' }
  const contatos = `${raiz}/contatos_dos_clientes/c`
  await banco.gravar(contatos, { contatosPorSetor: { financeiro: { contatos: [rita] } } })
  // Marked as unknown after being answered, so the values are still in the document. They must be
  // ignored, and this has to happen before the areas are checked.
  await banco.atualizar(caminhoDaResposta(orgId, 'ponto'), { naoSei: true })
  await conferir(orgId, 'empresas', 'operacao', 'dp', 'financeiro')
  // Nothing else in this test writes to this document, so null shows that the 30 minutes of
  // tolerance did not enter.
  expect(await banco.ler(`${raiz}/config/dp`)).toBeNull()
  const empresa = (id: string) => banco.ler<Empresa>(`${raiz}/empresas/${id}`)
  expect(await empresa('alfa')).toEqual(expect.objectContaining({ endereco: 'Rua Velha, 1' }))
  expect(await banco.ler(`${raiz}/postos/p`)).toMatchObject({ municipio: 'Olinda' })
  expect(await banco.buscar(`${raiz}/funcionarios`)).toMatchObject([{ nome: 'Ana', empresaId: 'alfa' }])

  const decidir = (item: string, decisao: 'usar' | 'desfazer') =>
    pedir({ acao: 'decidir', orgId, aplicacaoId: `${orgId}_empresas_${item}`, campo: 'enderecoPartes', decisao })
  const campo = 'contatosPorSetor.financeiro.contatos'
  await pedir({ acao: 'decidir', orgId, aplicacaoId: `${orgId}_cobranca_k`, campo, decisao: 'usar' })
  // Using the answer merges the lists: the contact already there keeps its name and isn't
  // repeated, and only the new email is added.
  expect(await banco.ler(contatos)).toMatchObject({
    contatosPorSetor: { financeiro: { contatos: [rita, { email: 'novo@c.com' }] } },
  })
  await pedir({ acao: 'decidir', orgId, aplicacaoId: `${orgId}_postos_p1`, campo: 'endereco', decisao: 'usar' })
  const posto = await banco.ler(`${raiz}/postos/p`)
  expect(posto).toMatchObject({ municipio: 'Recife' })
  // `anteriores` must not leak into the post's own record when an address is used.
  expect(posto).not.toHaveProperty('anteriores')
  await decidir('a', 'usar')
  // The address text is composed again from the answered parts, so text and parts tell the same
  // story.
  expect(await empresa('alfa')).toMatchObject({ endereco: 'Rua A, 10 — Recife/PE, 20040-002' })
  await decidir('a', 'desfazer')
  // Undoing returns both fields together: the old free text, and null for the parts that didn't
  // exist before.
  expect(await empresa('alfa')).toMatchObject({ endereco: 'Rua Velha, 1', enderecoPartes: null })
  await decidir('b', 'usar')
  // The street changes but the code stays, the city being Recife in both addresses.
  expect(await empresa('beta')).toMatchObject({ enderecoPartes: { logradouro: 'Rua A', ibge: '2611606' } })
})

test('comparar de novo julga outra vez só o CNPJ repetido: entra o que ficou livre, e sai o que já não se responde', async () => {
  const orgId = 'cinco'
  const raiz = `orgs/${orgId}`
  await banco.gravar(raiz, { nome: 'Cinco' })
  // These two exist without a CNPJ, so the answers `d` and `e` find them by name and try to fill
  // that field.
  for (const nome of ['Delta', 'Épsilon']) await banco.gravar(`${raiz}/empresas/${nome}`, { nome })
  await pedir({ acao: 'iniciar', orgId })
  const [daAlfa, daDelta] = ['11222333000181', '11444777000161']
  const respondidas = {
    a: { nome: 'Alfa', cnpj: daAlfa, ...ENDERECO },
    b: { nome: 'Beta', cnpj: daAlfa, ...ENDERECO },
    c: { nome: 'Gama', cnpj: daAlfa, ...ENDERECO },
    d: { nome: 'Delta', cnpj: daDelta, ...ENDERECO },
    // Já está no sistema, sem CNPJ: só o campo se repete.
    e: { nome: 'Épsilon', cnpj: daDelta, ...ENDERECO },
  }
  await terminarAsAreas(servidor, orgId, { empresas: listaRespondida(respondidas) })
  await conferir(orgId, 'empresas')
  // Lists each repeated document as item and field, sorted so that the order in which the database
  // returns them doesn't matter.
  const repetidos = async () =>
    [...(await aplicacoes(orgId)).values()]
      .flatMap(({ item, itens }) => itens.map(({ campo, situacao }) => [item, campo, situacao]))
      .filter(([, , situacao]) => situacao === 'documento-repetido')
      .map(([item, campo]) => `${item} ${campo}`)
      .sort()
  // The first to bring a CNPJ keeps it: `a` and `d` are absent here. `b` and `c` are held back as
  // whole records, while `e` already exists and has just its CNPJ held.
  const todos = [`b ${CADASTRO_INTEIRO}`, `c ${CADASTRO_INTEIRO}`, 'e cnpj']
  expect(await repetidos()).toEqual(todos)
  // Nothing was freed yet, so applying again must give the same list.
  await pedir({ acao: 'aplicar', orgId })
  expect(await repetidos()).toEqual(todos)

  const alfa = (await aplicacoes(orgId)).get('empresas/a')!.registroId
  // Changing the CNPJ of the two companies that held the repeated numbers frees both for `b` and
  // `e`.
  await banco.atualizar(`${raiz}/empresas/${alfa}`, { cnpj: '11.222.333/0002-62' })
  await banco.atualizar(`${raiz}/empresas/Delta`, { cnpj: '11.444.777/0002-42' })
  // Drops `c` from the answer, so its held application has nothing left behind it and must
  // disappear.
  const { c: _, ...ficam } = respondidas
  await banco.atualizar(caminhoDaResposta(orgId, 'empresas'), { valor: listaRespondida(ficam) })
  const antes = await aplicacoes(orgId)
  await pedir({ acao: 'aplicar', orgId })
  const depois = await aplicacoes(orgId)
  expect(await repetidos()).toEqual([])
  expect([...depois.keys()].sort()).toEqual(['a', 'b', 'd', 'e'].map(item => `empresas/${item}`))
  // `a` and `d` now differ from their answers in the register, yet stay untouched: a new run
  // judges again just what was held as repeated.
  for (const item of ['a', 'd']) expect(depois.get(`empresas/${item}`)).toEqual(antes.get(`empresas/${item}`))
  const empresas = await banco.buscar<Empresa>(`${raiz}/empresas`)
  // Beta is created with the freed number and Épsilon has its empty field filled, while the two
  // numbers corrected by hand remain.
  expect(empresas.map(({ nome, cnpj }) => `${nome} ${cnpj}`).sort()).toEqual([
    'Alfa 11.222.333/0002-62',
    'Beta 11.222.333/0001-81',
    'Delta 11.444.777/0002-42',
    'Épsilon 11.444.777/0001-61',
  ])
})

test('quem responde que não paga adiantamento deixa de o pagar; o que não se perguntou fica como estava', async () => {
  const orgId = 'seis'
  const raiz = `orgs/${orgId}`
  // Holidays are not part of the payment answer, so `ferias` must survive every decision below.
  const deAntes = { salario: { forma: 'diaUtil', n: 5 }, adiantamento: { dia: 20 }, ferias: { diasAntes: 2 } }
  await banco.gravar(raiz, { nome: 'Seis' })
  await banco.gravar(`${raiz}/empresas/alfa`, { nome: 'Alfa', cnpj: '11222333000181' })
  await banco.gravar(`${raiz}/empresas/beta`, { nome: 'Beta', cnpj: '11444777000161' })
  await banco.gravar(`${raiz}/config/dp`, {
    diasDePagamento: {
      alfa: [{ aPartirDe: '2026-01', ...deAntes }],
      // Do próprio mês em que se confere: é o mesmo elemento, e não outro.
      beta: [{ aPartirDe: '2026-12', ...deAntes }],
    },
  })
  await pedir({ acao: 'iniciar', orgId })
  // The salary day is the same as before; the one real difference is that the advance is refused.
  const semVale = { forma: 'diaUtil', diaUtil: 5, temAdiantamento: false }
  await terminarAsAreas(servidor, orgId, {
    empresas: listaRespondida({
      a: { nome: 'Alfa', cnpj: '11222333000181', ...ENDERECO },
      b: { nome: 'Beta', cnpj: '11444777000161', ...ENDERECO },
    }),
    pagamento: { forma: 'porEmpresa', porEmpresa: { a: semVale, b: semVale } },
  })
  await conferir(orgId, 'empresas', 'dp')
  // Two ids for one company: the item carries the id from the answer, `a`, and the field carries
  // the id of the record, `alfa`.
  const decidir = (item: string, empresa: string, decisao: 'usar' | 'desfazer') =>
    pedir({
      acao: 'decidir',
      orgId,
      aplicacaoId: `${orgId}_pagamento_${item}`,
      campo: `diasDePagamento.${empresa}`,
      decisao,
    })
  const versoes = async () =>
    (await banco.ler<{ diasDePagamento: Record<string, unknown[]> }>(`${raiz}/config/dp`))?.diasDePagamento
  await decidir('a', 'alfa', 'usar')
  await decidir('b', 'beta', 'usar')
  const semAdiantamento = { aPartirDe: '2026-12', salario: deAntes.salario, ferias: deAntes.ferias }
  // For `alfa` the version from 2026-01 is kept and a new one starts in 2026-12, so earlier months
  // still read the old days. For `beta` the month is the same, so its element is replaced and the
  // list still has one.
  expect(await versoes()).toEqual({
    alfa: [{ aPartirDe: '2026-01', ...deAntes }, semAdiantamento],
    beta: [semAdiantamento],
  })
  // Undoing restores the replaced element with its advance of day 20, without leaving a second
  // version for the same month.
  await decidir('b', 'beta', 'desfazer')
  expect((await versoes())?.beta).toEqual([{ aPartirDe: '2026-12', ...deAntes }])
})

test('com a trava do contador ligada, o campo dele vira um pedido, e não muda', async () => {
  const orgId = 'tres'
  await banco.gravar(`orgs/${orgId}`, { nome: 'Três', centralContador: { acesso: true, trava: true } })
  await pedir({ acao: 'iniciar', orgId })
  await terminarAsAreas(servidor, orgId, {
    empresas: listaRespondida({ a: { nome: 'Alfa', cnpj: '11222333000181', ...ENDERECO } }),
    tributos: { forma: 'porEmpresa', porEmpresa: { a: { regime: 'presumido', fap: 1.2 } } },
    contador: unica({ nome: 'Rita', email: 'rita@escritorio.example' }),
  })
  await conferir(orgId, 'empresas', 'fiscal')
  const [empresa] = await banco.buscar<Empresa>(`orgs/${orgId}/empresas`)
  // The lock holds the tax regime back but not `fap`, so one answer is partly written and partly
  // turned into a request.
  expect([empresa?.regimeTributario, empresa?.fap]).toEqual([undefined, 1.2])
  // The request carries the readable text, not the stored code `presumido`.
  expect(await banco.buscar(`orgs/${orgId}/${SOLICITACOES}`)).toMatchObject([
    { empresaId: empresa?.id, valorSugerido: 'Lucro presumido', situacao: 'aberta' },
  ])

  // Ligada entre a comparação e a decisão, vale o mesmo.
  await banco.mesclar(`orgs/${orgId}`, { centralContador: { trava: false } })
  // With the lock off, a regime that differs from the answer becomes an ordinary pending
  // difference. The application is deleted so that `aplicar` compares afresh.
  await banco.atualizar(`orgs/${orgId}/empresas/${empresa?.id}`, { regimeTributario: 'real' })
  await banco.apagar(`${APLICACOES_DA_IMPLANTACAO}/${orgId}_tributos_a`)
  await pedir({ acao: 'aplicar', orgId })
  // The lock returns after the comparison, so the decision has to look at it again instead of
  // relying on what the item says.
  await banco.mesclar(`orgs/${orgId}`, { centralContador: { trava: true } })
  const usar = { acao: 'decidir', orgId, aplicacaoId: `${orgId}_tributos_a`, decisao: 'usar' } as const
  expect(await recusa(pedir({ ...usar, campo: 'regimeTributario' }))).toContain('passou a ser do contador')
  expect(await banco.ler<Empresa>(`orgs/${orgId}/empresas/${empresa?.id}`)).toMatchObject({ regimeTributario: 'real' })
  // The refusal also updates the item, which now belongs to the accountant and no longer waits for
  // the team.
  expect((await aplicacoes(orgId)).get('tributos/a')?.itens[0]).toMatchObject({ situacao: 'do-contador' })

  // O convite só sai por decisão de alguém; e, sem e-mail, não sai nem se dá por mandado.
  const convidar = { acao: 'decidir', orgId, aplicacaoId: `${orgId}_contador_geral`, campo: CADASTRO_INTEIRO } as const
  // An answer given once for the whole client has `geral` as its item. The refusal points to where
  // the sender is set up, and the item remains `aguardando`, so it can be decided again later.
  expect(await recusa(pedir({ ...convidar, decisao: 'usar' }))).toContain('→ Remetentes')
  expect((await aplicacoes(orgId)).get('contador/geral')?.itens).toMatchObject([{ situacao: 'aguardando' }])
})

test('quem sai do link perde a sessão na hora; encerrada a implantação, nenhum endereço abre', async () => {
  const orgId = 'dois'
  const { links, codigos } = servidor
  const ana = { nome: 'Ana', email: 'ana@x.com', whatsapp: '' }
  const bia = { nome: 'Bia', email: 'bia@x.com', whatsapp: '' }
  await pedir({ acao: 'pessoas', orgId, setor: 'dp', mudanca: { op: 'adicionar', pessoas: [ana, bia] } })
  // Sessions and links share this destination; the check further down that the copied link
  // resolves to it ties the two together.
  const destino = { ambiente: orgId, finalidade: 'implantacao', alvo: `${orgId}_dp` }
  // `Promise.all` keeps the order of the people, so the first session belongs to the first person
  // and the second to the one removed next.
  const sessoes = await Promise.all(
    [ana, bia].map(async ({ email }) => {
      const codigo = await codigos.criar(destino, email, 'origem')
      return codigos.conferir(destino, email, codigo, 60, 'origem')
    }),
  )
  await pedir({ acao: 'pessoas', orgId, setor: 'dp', mudanca: { op: 'remover', chave: bia.email } })
  // Removing one person ends that session alone; the other on the same link goes on.
  expect(await codigos.sessao(destino, sessoes[0]!)).toBe(ana.email)
  expect(await recusa(codigos.sessao(destino, sessoes[1]!))).toContain('venceu')

  const { token = '' } = await pedir({ acao: 'copiarLink', orgId, setor: 'dp' })
  expect(await links.conferir('implantacao', token, 'origem')).toEqual(destino)
  // Revoking kills an address already handed out and also stops it from being copied again until
  // the link is renewed.
  await pedir({ acao: 'revogarLink', orgId, setor: 'dp' })
  expect(await recusa(links.conferir('implantacao', token, 'origem'))).toContain('não é válido')
  expect(await recusa(pedir({ acao: 'copiarLink', orgId, setor: 'dp' }))).toContain('Renove-o')
  await pedir({ acao: 'renovarLink', orgId, setor: 'dp' })
  const { token: novo = '' } = await pedir({ acao: 'copiarLink', orgId, setor: 'dp' })
  // The renewed link was valid up to here, so its refusal comes from the closing and not from the
  // earlier revocation. This has to stay last for `dois`, as the implantation ends here.
  await pedir({ acao: 'encerrar', orgId })
  expect(await recusa(links.conferir('implantacao', novo, 'origem'))).toContain('não é válido')
  expect(await banco.ler<ResumoDaImplantacao>(caminhoDaImplantacao(orgId))).toMatchObject({ situacao: 'encerrada' })
})
