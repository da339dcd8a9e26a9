/*
 * Exercises the path of a signature request while it is being put together: people built from
 * employee records, contacts or typing, a template applied and dropped, step-by-step problems, and
 * the texts shown at review. The fixtures build a valid draft that each test bends through
 * overrides, so an expected message comes from the one detail changed. Most functions under test
 * return new values, and later steps in a test feed on earlier results, so the order of calls
 * inside a test matters.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { configParaEnvio } from '../ajustes/config'
import { opcoesDeFichas, pedidoDoEnvelope, signatarioDaEmpresa } from '../envelope/pedido'
import { novoPapelDaEmpresa, papelPadrao } from '../modelos/modelo'
import type {
  CampoDeAssinatura,
  CapacidadesDeEnvio,
  ContatoDeAssinatura,
  ModeloDeAssinatura,
  PapelDoModelo,
  PessoaDoEnvio,
} from '../tipos'
import { diasQueSeOferecem } from './AssinaturaDaEmpresa'
import { camposDoPapel, comModelo, papeisPorPreencher } from './modeloNoEnvio'
import { comoRecebe, resumoDoPrazo } from './PassoDeRevisao'
import { pessoaDeFora, pessoaDoContato, pessoaDoFuncionario } from './pessoaDoEnvio'
import { incluirGrupo, incluirPessoa, mudarContato } from './pessoasDoEnvio'
import {
  type ArquivoDoRascunho,
  arquivosPorPosicionar,
  chaveDoArquivo,
  PASSO,
  problemasDoEnvio,
  problemasDoPasso,
  type RascunhoDoEnvio,
  rascunhoNovo,
  tituloDoArquivo,
} from './rascunho'

/**
 * Built without overrides, so the reminder, deadline and list-size expectations below depend on
 * the default configuration.
 */
const config = configParaEnvio()
/**
 * SMS is absent from the code channels, so `oferece` answers false for it and a valid mobile
 * number yields only WhatsApp. The cast in `links` is needed because mapping over plain strings
 * loses the literal types.
 */
const capacidades: CapacidadesDeEnvio = {
  canais: [
    { canal: 'email', disponivel: true },
    { canal: 'whatsapp', disponivel: true },
  ],
  links: ['link', 'painel', 'email', 'whatsapp'].map(canal => ({ canal: canal as 'link', disponivel: true })),
}
/**
 * The padded name, punctuated CPF and capitalised e-mail are there to show that the person is
 * built from normalised values.
 */
const ANA = { id: 'ana', nome: ' Ana Lima ', cpf: '529.982.247-25', email: 'Ana@x.com.br', status: 'Ativo' }
/**
 * A function rather than a constant, because each person built gets a local id of their own; the
 * test with a person who leaves the list needs two entries from the same record to be told apart.
 */
const ana = () => pessoaDoFuncionario(ANA as Funcionario, capacidades)
/**
 * Has an e-mail but neither phone nor CPF, so by default the person gets the e-mail channel and no
 * proofs. Distinct numbers give distinct contact ids.
 */
const contato = (n: number, dados: Partial<ContatoDeAssinatura> = {}): ContatoDeAssinatura => ({
  id: `c${n}`,
  nome: `Contato ${n}`,
  email: `c${n}@fora.example`,
  celular: null,
  cpf: null,
  empresa: null,
  cargo: null,
  observacao: null,
  grupos: ['g'],
  ...dados,
})
const arquivo = (dados: Partial<ArquivoDoRascunho> = {}): ArquivoDoRascunho => ({
  id: 'd1',
  nome: 'a.pdf',
  caminho: 'orgs/x/assinaturas/rascunhos/u/d1.pdf',
  paginas: 1,
  bytes: new Uint8Array(3),
  tamanho: 3,
  estado: 'pronto',
  erro: null,
  origem: 'upload',
  ...dados,
})
/**
 * Overrides replace whole properties: passing `pessoas` discards Ana instead of adding to her.
 * Without overrides the draft has no problems, which a later test asserts.
 */
const rascunho = (dados: Partial<RascunhoDoEnvio> = {}): RascunhoDoEnvio => ({
  ...rascunhoNovo(config),
  titulo: 'Termo',
  arquivos: [arquivo()],
  pessoas: [ana()],
  ...dados,
})

test('o colaborador entra com os contatos da ficha, e confirma o CPF que ela tem', () => {
  expect(ana()).toMatchObject({
    nome: 'Ana Lima',
    cpf: '52998224725',
    email: 'ana@x.com.br',
    canais: ['email'],
    canalDoLink: 'email',
    fatores: ['cpf'],
    funcionarioId: 'ana',
  })
  // This contact has no CPF, so there is nothing to confirm at signing and the proofs start empty.
  expect(pessoaDoContato(contato(1), capacidades)).toMatchObject({ origem: 'fora', contatoId: 'c1', fatores: [] })
})

test('a quem não tem e-mail, o link e o código vão para o telefone que a ficha mostra, e não para o de antes', () => {
  // Both phone fields are filled with different numbers, and the expected one is `tel`. A blank
  // e-mail then leaves WhatsApp as both the code channel and the link channel.
  const vigilante = { ...ANA, email: '', tel: '(21) 98888-7777', celular: '21900000000' }
  expect(pessoaDoFuncionario(vigilante as Funcionario, capacidades)).toMatchObject({
    celular: '21988887777',
    canais: ['whatsapp'],
    canalDoLink: 'whatsapp',
  })
})

test('um grupo entra até o máximo do documento, sem repetir ninguém', () => {
  const contatos = Array.from({ length: 10 }, (_, i) => contato(i))
  const pedido = { grupo: { id: 'g', nome: 'Síndicos' }, contatos, config, capacidades }
  // Starts with 4 of the group's contacts plus 13 others, 17 people. Of the group's 10, 4 are
  // repeated and 6 are new; with a maximum of 20 only 3 fit, so 3 are left out.
  const ja = [...contatos.slice(0, 4).map(c => pessoaDoContato(c, capacidades)), ...Array.from({ length: 13 }, ana)]
  const { pessoas, nota } = incluirGrupo(ja, pedido)
  // Every person is built with `ordem` 1, so the run from 1 to 20 shows that inclusion renumbers
  // the whole list, not just the newcomers.
  expect(pessoas.map(({ ordem }) => ordem)).toEqual(Array.from({ length: 20 }, (_, i) => i + 1))
  expect(nota).toBe(
    '4 já estavam na lista. 3 não couberam (máximo de 20 pessoas por documento — para mais gente, use o Envio em massa).',
  )
  expect(incluirGrupo([], { ...pedido, contatos: [] }).nota).toBe('O grupo "Síndicos" não tem ninguém.')
})

test('os canais acompanham o contato digitado, até alguém os escolher', () => {
  const comEmail = mudarContato(pessoaDeFora(), { email: 'rui@x.com.br' }, { config, capacidades })
  expect(comEmail).toMatchObject({ canais: ['email'], canalDoLink: 'email' })
  // Choosing 'link' by hand differs from what the e-mail would give. Adding a phone must keep that
  // choice while `canais`, still untouched, grows to include WhatsApp: each setting is followed or
  // kept on its own.
  const escolhido = { ...comEmail, canalDoLink: 'link' as const }
  expect(mudarContato(escolhido, { celular: '21999990000' }, { config, capacidades })).toMatchObject({
    canais: ['email', 'whatsapp'],
    canalDoLink: 'link',
  })
})

/**
 * Asks for more than the test contacts have: a WhatsApp link without a phone and CPF confirmation
 * without a CPF. That forces the role's wishes to be reconciled with the person's data.
 */
const papel = (id: string, dados: Partial<PapelDoModelo> = {}): PapelDoModelo => ({
  id,
  rotulo: id,
  ordem: 1,
  origem: 'livre',
  papel: 'assinar',
  setorId: null,
  canais: ['email'],
  fatores: ['cpf', 'selfie'],
  canalDoLink: 'whatsapp',
  rubricarTodas: true,
  ...dados,
})
const campo = { id: 'k', documentoId: 'x', pagina: 1, tipo: 'assinatura', x: 0, y: 0, w: 0.1, h: 0.1 } as const
/**
 * Only the role 'dois' has a field. The file id 'pdf9' is taken from the end of `caminho`, and
 * `camposDoPapel` puts it in place of the field's own `documentoId`, 'x'.
 */
const MODELO = {
  id: 'm',
  nome: 'Adesão',
  tipo: 'pdf',
  modo: 'ciencia',
  pasta: 'Termos',
  etiquetas: ['e'],
  papeis: [papel('um'), papel('dois')],
  ordem: 'sequencial',
  prazoDias: 5,
  lembreteACadaDias: 0,
  mensagem: '',
  pdf: { caminho: 'orgs/x/assinaturas/modelos/m/pdf9.pdf', paginas: 2, hash: '' },
  campos: [{ ...campo, papelId: 'dois', rotulo: null, obrigatorio: true }],
  texto: null,
} as Partial<ModeloDeAssinatura> as ModeloDeAssinatura

test('um modelo dá o envio, e quem preenche um papel fica no lugar e com os campos dele', () => {
  const comO = comModelo(rascunho({ pessoas: [] }), MODELO, false)
  expect(comO).toMatchObject({ titulo: 'Adesão', modo: 'ciencia', ordem: 'sequencial', prazoDias: 5, modeloId: 'm' })
  // The template's PDF goes before the uploaded file, which stays in the draft.
  expect(comO.arquivos.map(({ id, origem }) => [id, origem])).toEqual([
    ['pdf9', 'modelo-pdf'],
    ['d1', 'upload'],
  ])
  const incluir = (pessoas: readonly PessoaDoEnvio[], pessoa: PessoaDoEnvio, qual: number) =>
    incluirPessoa(pessoas, { pessoa, config, capacidades, papel: MODELO.papeis[qual]!, papeis: MODELO.papeis })
  const rui = pessoaDoContato(contato(1), capacidades)
  // Fills the second role first, so the final order can only come from the roles and not from the
  // order of inclusion.
  let pessoas = incluir([], rui, 1)
  expect(papeisPorPreencher(MODELO, pessoas).map(({ id }) => id)).toEqual(['um'])
  // Contact 2 takes the role 'um' and Ana then takes the same role, replacing that contact. Two
  // people remain, with Ana first.
  pessoas = incluir(incluir(pessoas, pessoaDoContato(contato(2), capacidades), 0), ana(), 0)
  expect(pessoas.map(({ nome, ordem }) => [nome, ordem])).toEqual([
    ['Ana Lima', 1],
    ['Contato 1', 2],
  ])
  // Sem celular nem CPF, o papel cede ao que a pessoa tem.
  expect(pessoas[1]).toMatchObject({ canalDoLink: 'email', fatores: ['selfie'], rubricarTodas: true })
  // The field is tied to `rui.id`, so inclusion in a role must preserve the person's id; otherwise
  // the reserved fields would point at nobody.
  expect(camposDoPapel(MODELO, pessoas[1]!)).toMatchObject([{ signatarioId: rui.id, documentoId: 'pdf9' }])
  expect(camposDoPapel(MODELO, pessoas[0]!)).toEqual([])
  expect(comModelo(comO, null, true).arquivos.map(({ id }) => id)).toEqual(['d1'])
})

test('os PDFs que se escolheram voltam, com os campos, a quem desiste de um modelo de texto', () => {
  const [pessoa, saiu] = [ana(), ana()]
  // One field per person on the same PDF, so that the one belonging to whoever leaves can be seen
  // to disappear.
  const campos = [pessoa, saiu].map(({ id }) => ({ id, documentoId: 'd1', signatarioId: id }) as CampoDeAssinatura)
  const deTexto = { ...MODELO, tipo: 'texto', pdf: undefined } as Partial<ModeloDeAssinatura> as ModeloDeAssinatura
  // A text template is the whole document, so the chosen PDF and its fields leave the visible
  // lists and wait in `deLado`.
  const comTexto = comModelo(rascunho({ pessoas: [pessoa, saiu], campos }), deTexto, false)
  expect([comTexto.arquivos, comTexto.campos]).toEqual([[], []])
  // Simulates the generated file arriving and the second person leaving while the original PDF is
  // set aside.
  const gerado = { ...comTexto, arquivos: [arquivo({ id: 'gerado', origem: 'modelo-texto' })], pessoas: [pessoa] }
  // Passing through a second text template checks that the set-aside files survive a change of
  // template: the generated file is dropped, the PDF is stashed again, and removing the template
  // brings it back.
  const deVolta = comModelo(comModelo(gerado, { ...deTexto, id: 'outro' }, false), null, false)
  expect([deVolta.arquivos, deVolta.campos]).toEqual([[arquivo()], [campos[0]]])
})

test('dois colegas de mesmo nome e cargo distinguem-se pela matrícula ou, sem ela, pela admissão', () => {
  const maria = { nome: 'Maria da Silva', cargo: 'Porteira' }
  const fichas = [
    { id: 'a', ...maria, matricula: '0042' },
    { id: 'b', ...maria, admissao: '2025-03-05' },
    { id: 'c', ...maria, cargo: 'Vigia', matricula: '7' },
  ] as Funcionario[]
  // The extra detail appears only where name and role coincide: the 'Vigia' has a registration
  // number too, but the label is already unique. The expected order is b, a, c, not the order of
  // the input.
  expect(opcoesDeFichas(fichas, [], '2026-04-01').opcoes.map(({ rotulo }) => rotulo)).toEqual([
    'Maria da Silva — Porteira · desde 05/03/2025',
    'Maria da Silva — Porteira · matrícula 0042',
    'Maria da Silva — Vigia',
  ])
})

test('quem assina pela empresa não toma o papel do colaborador, nem ele o da empresa', () => {
  const papeis = [papelPadrao(config), novoPapelDaEmpresa([papelPadrao(config)])]
  const setor = { id: 's', nome: 'Diretoria' }
  const diretora = signatarioDaEmpresa(setor, { uid: 'u', nome: 'Bia', email: 'bia@x.com.br' })
  const doPapel = (pessoa: PessoaDoEnvio, qual: number) =>
    incluirPessoa([], { pessoa, config, capacidades, papel: papeis[qual]!, papeis })[0]?.papelDoModelo
  // Crossed pairs must give no role id; the next assertion uses the matching pairs, so the refusal
  // comes from the kind of person and not from the roles themselves.
  expect([doPapel(diretora, 0), doPapel(ana(), 1)]).toEqual([undefined, undefined])
  expect([doPapel(ana(), 0), doPapel(diretora, 1)]).toEqual(['p1', 'p2'])
})

test('quem se digita à mão assina como o papel do modelo pede, menos no que se escolheu para ele', () => {
  const doPapel = papel('um', { canais: ['whatsapp'] })
  const como = { config, capacidades, papel: doPapel }
  const [vazia] = incluirPessoa([], { ...como, pessoa: pessoaDeFora(), papeis: [doPapel] })
  // The role asks for WhatsApp only, so the e-mail typed first does not remain as a code channel
  // once the phone is known. Selfie is the only proof because the CPF is still blank.
  const comContatos = mudarContato(
    mudarContato(vazia!, { email: 'rui@x.com.br' }, como),
    { celular: '21999990000' },
    como,
  )
  expect(comContatos).toMatchObject({ canais: ['whatsapp'], canalDoLink: 'whatsapp', fatores: ['selfie'] })
  const cpf = '529.982.247-25'
  expect(mudarContato(comContatos, { cpf }, como).fatores).toEqual(['cpf', 'selfie'])
  // A hand-picked 'anexo' stays and the CPF joins it, but the role's 'selfie' does not come back.
  expect(mudarContato({ ...comContatos, fatores: ['anexo'] }, { cpf }, como).fatores).toEqual(['cpf', 'anexo'])
  // Despite its name, this person has a CPF; it is the proof that is absent, as if someone had
  // removed it. Changing the e-mail must not restore that proof nor undo the chosen link.
  const semCpf = { ...comContatos, cpf, canalDoLink: 'link' as const }
  expect(mudarContato(semCpf, { email: '' }, como)).toMatchObject({ canalDoLink: 'link', fatores: ['selfie'] })
  // When the role does not ask for the CPF, typing one adds no proof.
  const soComSelfie = { ...como, papel: { ...doPapel, fatores: ['selfie' as const] } }
  expect(mudarContato(comContatos, { cpf }, soComSelfie).fatores).toEqual(['selfie'])
})

test('o que falta em cada passo, e o que o pedido deixaria cair sem dizer', () => {
  const falta = (dados: Partial<RascunhoDoEnvio>, passo: number) =>
    problemasDoPasso(rascunho(dados), passo, capacidades)
  expect(falta({ titulo: ' ', arquivos: [arquivo({ estado: 'erro' })] }, PASSO.documento)).toEqual([
    'Dê um título ao documento.',
    '"a.pdf" não subiu — tente de novo ou tire-o da lista.',
  ])
  // With the last argument true, an empty file list is not a problem at this step.
  expect(problemasDoPasso(rascunho({ arquivos: [] }), PASSO.documento, capacidades, true)).toEqual([])
  // The CPF is checked even though it is not among the proofs, so a wrong number does not go
  // unnoticed.
  expect(falta({ pessoas: [{ ...ana(), cpf: '11111111111', fatores: [] }] }, PASSO.pessoas)).toEqual([
    'Ana Lima: o CPF não confere.',
  ])
  // An incomplete phone is reported although the e-mail would be enough to receive the code.
  expect(falta({ pessoas: [{ ...ana(), celular: '(21) 9999' }] }, PASSO.pessoas)).toEqual([
    'Ana Lima: o celular não está completo.',
  ])
  const semEmail = { ...ana(), email: '', canais: [], canalDoLink: 'link' as const }
  expect(falta({ pessoas: [semEmail] }, PASSO.pessoas)).toEqual([
    'Ana Lima: sem e-mail nem celular para receber o código. Preencha na ficha, em Colaboradores.',
  ])
  // Keeps only the e-mail channel, so a valid phone no longer helps and the message stops
  // mentioning it.
  const soEmail = { ...capacidades, canais: capacidades.canais.slice(0, 1) }
  expect(
    problemasDoPasso(rascunho({ pessoas: [{ ...semEmail, celular: '21999990000' }] }), PASSO.pessoas, soEmail),
  ).toEqual(['Ana Lima: sem e-mail para receber o código. Preencha na ficha, em Colaboradores.'])
  expect(falta({ pessoas: [{ ...ana(), papel: 'observador' }] }, PASSO.pessoas)).toEqual([
    'Ao menos uma pessoa tem de assinar ou responder: todas só recebem a cópia.',
  ])
  expect(problemasDoEnvio(rascunho(), capacidades)).toEqual([])
  // The reason given by the environment becomes the message, prefixed with the person's name.
  const desligado = { ...capacidades, metodos: [{ canal: 'certificado' as const, disponivel: false, motivo: 'Não.' }] }
  expect(problemasDoEnvio(rascunho({ pessoas: [{ ...ana(), metodos: ['certificado'] }] }), desligado)).toEqual([
    'Ana Lima: Não.',
  ])
})

test('procura-se o lugar de cada um uma vez por arquivo e por lista de pessoas', () => {
  const um = rascunho()
  expect(arquivosPorPosicionar(um, new Set())).toHaveLength(1)
  // The key is computed from the file together with the draft, so adding a person yields another
  // key and the same file is due again.
  const feitos = new Set([chaveDoArquivo(um.arquivos[0]!, um)])
  expect(arquivosPorPosicionar(um, feitos)).toEqual([])
  expect(arquivosPorPosicionar({ ...um, pessoas: [...um.pessoas, pessoaDeFora()] }, feitos)).toHaveLength(1)
  // Without bytes there is nothing to search, so the file is not due even if it was never
  // processed.
  expect(arquivosPorPosicionar({ ...um, arquivos: [arquivo({ bytes: null })] }, new Set())).toEqual([])
})

test('a revisão conta como cada pessoa recebe, e os lembretes', () => {
  expect(comoRecebe({ ...ana(), fatores: ['cpf', 'anexo'], rubricarTodas: true })).toBe(
    'Link E-mail · código por E-mail · confirma o CPF · anexo: (diga qual) · rubrica todas as páginas',
  )
  expect(comoRecebe({ ...ana(), canais: [], fatores: [] })).toBe('Link E-mail · sem canal de código')
  expect(resumoDoPrazo(rascunho({ prazoDias: 0, lembrete: { vezesPorDia: 2, porDias: 3 } }))).toBe(
    'Prazo: — · lembrete: 2 vezes por dia, por 3 dias',
  )
  // With zero reminders per day, the summary falls back to the interval in days.
  const semLembrete = configParaEnvio({ lembretePadrao: { vezesPorDia: 0 } })
  expect(resumoDoPrazo(rascunhoNovo(semLembrete))).toBe('Prazo: 15 dias · lembrete a cada 3 dias')
  expect(pedidoDoEnvelope(rascunho()).lembreteACadaDias).toBe(0)
  expect(diasQueSeOferecem(6)).toEqual([1, 2, 3, 4, 5, 6, 7, 10, 15, 20, 30])
  // The extension goes regardless of case, and underscores and repeated spaces become single
  // spaces.
  expect(tituloDoArquivo('contrato_de  trabalho.PDF')).toBe('contrato de trabalho')
})
