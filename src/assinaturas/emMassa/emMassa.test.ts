/*
 * Checks the bulk send piece by piece: choosing the fichas, turning fichas, contacts and rows into
 * recipients, checking them, holding back those who already received, ordering the signers and
 * sending to one person. The shared path is that daPlanilha or monta makes the recipients,
 * conferir checks them, and the result may go on to separarQuemJaRecebeu or enviarAUm. Ana's is
 * the one ficha that monta knows by CPF, so her CPF is what links a row or a contact to the
 * cadastro.
 */
import { expect, test, vi } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import type { Lotacao } from '@/escalas/tipos'
import { configParaEnvio } from '../ajustes/config'
import { clienteDeAssinaturas } from '../cliente'
import { normalizarContato } from '../contatos/contato'
import { lerPlanilhaDeContatos } from '../contatos/planilhaDeContatos'
import { canalDoLinkDisponivel } from '../envelope/pedido'
import { papelDeQuemRecebe } from '../enviar/modeloNoEnvio'
import { rascunhoNovo } from '../enviar/rascunho'
import { valoresDaPessoa } from '../modelos/camposDaFicha'
import { modeloEmBranco, novoPapelDaEmpresa, papelPadrao } from '../modelos/modelo'
import type { CapacidadesDeEnvio, Envelope } from '../tipos'
import { conferirDestinatarios } from './conferirDestinatarios'
import { destinatariosDoLote, fichasPorCpf } from './destinatarios'
import { pessoasDoDocumento } from './documentoDoLote'
import { enviarAUm } from './enviarLote'
import { escolherFichasParaEnvio, FILTROS_PADRAO_DO_LOTE, type FiltroDoLote } from './escolherFichas'
import { separarQuemJaRecebeu } from './jaReceberam'
import { nomeDoRelatorio } from './relatorioDoLote'

/**
 * The leading zero counts: kept as a number by a spreadsheet, it comes as 1234567890, with ten
 * digits, and must still find Ana.
 */
const CPF = '01234567890'
const config = configParaEnvio()
const capacidades: CapacidadesDeEnvio = {
  canais: [{ canal: 'email', disponivel: true }],
  links: [
    { canal: 'email', disponivel: true },
    { canal: 'link', disponivel: true },
  ],
}
const ficha = (id: string, dados: Partial<Funcionario> = {}) =>
  ({ id, nome: `Pessoa ${id}`, vinculo: 'CLT - Prazo Indeterminado', status: 'Ativo', ...dados }) as Funcionario

const ana = ficha('ana', { nome: 'Ana Lima', cpf: CPF, email: 'ana@empresa.example', cargo: 'Vigilante' })
/**
 * With a funcionarioId the values come from Ana's ficha, whoever the employee is; without one,
 * from the name and CPF alone.
 */
const valoresDe = ({ nome, cpf, funcionarioId }: { nome: string; cpf: string; funcionarioId: string | null }) =>
  valoresDaPessoa({ nome, cpf, ficha: funcionarioId ? ana : null })
const monta = destinatariosDoLote({ config, capacidades, valoresDe }, fichasPorCpf([ana]))
const daPlanilha = (...linhas: string[]) =>
  lerPlanilhaDeContatos(['nome;email;celular;cpf;valor', ...linhas].join('\n')).linhas.map(monta.daLinha)

const { arquivos: _, pessoas: __, campos: ___, ...base } = { ...rascunhoNovo(config), titulo: 'Termo — {{nome}}' }
/**
 * The default body asks for {{valor}} and {{cargo}}; a person with no ficha needs cargo from
 * livres or extras, or the check refuses the document.
 */
const conferir = (
  destinatarios: ReturnType<typeof daPlanilha>,
  livres = {},
  corpo = 'Recebi {{valor}}, como {{cargo}}.',
) =>
  conferirDestinatarios({
    destinatarios,
    livres,
    textos: [base.titulo, corpo],
    base,
    fixos: [],
    canaisDisponiveis: capacidades,
  })

test.each<[string, Partial<FiltroDoLote>, string[]]>([
  ['todos', {}, ['ana', 'bia', 'caio']],
  ['quem trabalha', { situacao: 'trabalhando' }, ['ana', 'caio']],
  ['quem está de férias', { situacao: 'ferias' }, ['bia']],
  ['um cargo, escrito de outro jeito', { cargo: ' PORTEIRO ' }, ['caio']],
  ['um cliente, pelo posto em vigor', { clienteId: 'c1' }, ['ana']],
  ['uma empresa, com quem ainda vai passar a outra', { empresaId: 'norte' }, ['caio']],
])('escolhe %s, e nunca quem trabalha por diária ou já saiu', (_, filtro, ids) => {
  // Given out of order, since the result must come sorted by name. On 2026-06-01 Caio still counts
  // for norte, as his last day there is 2026-06-10, although empresaId already says sul.
  const fichas = [
    ficha('caio', {
      cargo: 'Porteiro',
      empresaId: 'sul',
      empresasAnteriores: [{ transferenciaId: 't', empresaId: 'norte', ate: '2026-06', ultimoDia: '2026-06-10' }],
    }),
    ficha('bia', { status: 'Férias' }),
    ficha('ana'),
    ficha('diarista', { vinculo: 'Freelancer' }),
    ficha('escalado', { vinculo: '' }),
    ficha('saiu', { status: 'Desligado', desligamentoEm: '2026-01-10' }),
  ]
  // Caio's lotação is closed, so the client c1 brings Ana alone. The one of "escalado" makes him a
  // freelancer even with an empty vinculo.
  const escalas = [
    { funcionarioId: 'ana', postoId: 'p1' },
    { funcionarioId: 'caio', postoId: 'p1', status: 'Encerrada' },
    { funcionarioId: 'escalado', postoId: 'p1', tipoJornada: 'Freelancer' },
  ] as Lotacao[]
  const postos = [{ id: 'p1', clienteId: 'c1' }]
  const achado = escolherFichasParaEnvio(
    fichas,
    escalas,
    postos,
    { ...FILTROS_PADRAO_DO_LOTE, ...filtro },
    '2026-06-01',
  )
  expect(achado.escolhidos.map(({ id }) => id)).toEqual(ids)
  // Both counts are taken before the filter, so they are the same in each case: diarista and
  // escalado make 2, saiu makes 1.
  expect([achado.freelancersFora, achado.desligadosFora]).toEqual([2, 1])
})

test('o link não vai pelo WhatsApp a um número de outro país: iria a quem tem esses algarismos aqui', () => {
  // Without the plus sign its digits are 51987654321, the same as those of (51) 98765-4321, a
  // Brazilian mobile.
  const celular = '+51 987 654 321'
  const comWhatsApp = { ...capacidades, links: [{ canal: 'whatsapp' as const, disponivel: true }] }
  const { daFicha, daLinha } = destinatariosDoLote({ config, capacidades: comWhatsApp, valoresDe }, new Map())
  const [daqui, naFicha, naPlanilha] = [
    daFicha(ficha('rui', { tel: '(51) 98765-4321' })),
    daFicha(ficha('lucia', { tel: celular })),
    daLinha({ linha: 2, valores: { nome: 'Lucía Quispe', celular } }),
  ].map(({ pessoa }) => pessoa)
  expect([daqui, naFicha, naPlanilha].map(pessoa => pessoa?.canalDoLink)).toEqual(['whatsapp', 'link', 'link'])
  expect(canalDoLinkDisponivel(naFicha!, 'whatsapp', comWhatsApp).motivo).toBe('sem celular válido na ficha')
  expect(naPlanilha?.celular).toBe(celular)
})

test('o CPF de um colaborador, mesmo sem o zero da frente, leva o documento ao contato da ficha', () => {
  const [daLinha] = daPlanilha('Ana L.;outra@fora.example;;1234567890;R$ 90')
  const doContato = monta.doContato({
    id: 'c',
    ...normalizarContato({ nome: 'A. Lima', email: 'outra@fora.example', cpf: CPF }),
  })
  // Row and contact must end up alike: the e-mail they bring gives way to that of the ficha, so a
  // wrong contact doesn't receive an employee's document.
  for (const destinatario of [daLinha!, doContato]) {
    const { pessoa, avisos, valores } = destinatario
    expect([pessoa.funcionarioId, pessoa.email, valores.cargo]).toEqual(['ana', 'ana@empresa.example', 'Vigilante'])
    expect(avisos).toEqual(['CPF de colaborador: vai pela ficha (o código vai para o contato do DP)'])
  }
})

test('um CPF que na ficha é de outra pessoa não leva a ela o documento de quem está na linha', () => {
  const doContato = monta.doContato({
    id: 'c',
    ...normalizarContato({ nome: 'Rui Paz', celular: '21987654321', cpf: CPF }),
  })
  // The CPF is Ana's but the name isn't, while shortened forms of hers such as "Ana L." and "A.
  // Lima" pass in the test above.
  const problema = 'na ficha, este CPF é de Ana Lima: confira o nome e o CPF'
  expect(conferir(daPlanilha(`Rui Paz;rui@fora.example;;${CPF};R$ 90`))[0]?.problemas).toEqual([problema])
  expect(conferir([doContato], { valor: '1' })[0]?.problemas).toEqual([problema])
})

test('de quem saiu e voltou, o CPF acha a ficha em vigor, venha ela antes ou depois da outra', () => {
  // Both fichas have the same CPF, so the map has to choose; running both orders shows that the
  // last one read doesn't simply win.
  const antiga = ficha('antiga', { cpf: CPF, status: 'Desligado', desligamentoEm: '2024-01-10' })
  for (const fichas of [
    [antiga, ana],
    [ana, antiga],
  ])
    expect(fichasPorCpf(fichas).get(CPF)?.id).toBe('ana')
})

test('um CPF errado na planilha não se escreve no documento: quem o precisa fica de fora', () => {
  // The check digits for 123456789 are 09, not 00, so this CPF is dropped with a warning and
  // becomes a problem when the text asks for {{cpf}}.
  const linhas = daPlanilha('Rui Paz;rui@fora.example;;12345678900;1')
  expect(linhas[0]?.avisos).toEqual(['O CPF da planilha não confere: vai sem ele'])
  const problemas = (corpo: string) => conferir(linhas, {}, corpo).flatMap(conferido => conferido.problemas)
  expect([problemas('Recebi {{valor}}.'), problemas('CPF {{cpf}}.')]).toEqual([[], ['faltou {{cpf}}']])
})

test('cada pessoa é conferida sozinha, com o que impede o documento dela', () => {
  const semContato = monta.daFicha(ficha('bia', { nome: 'Bia', cargo: 'Porteira' }))
  // Ana's two rows bring the same CPF with and without the zero, so both lead to her ficha and the
  // second one repeats the first, in spite of the different contacts.
  const [ana1, rui, ana2, semValor] = daPlanilha(
    'Ana;;21987654321;1234567890;R$ 90',
    'Rui Paz;rui@fora.example;;;R$ 10',
    'Ana Lima;ana2@fora.example;;01234567890;R$ 90',
    'Zoé Reis;zoe@fora.example;;;',
  )
  const conferidos = conferir([
    ana1!,
    { ...rui!, extras: { ...rui!.extras, cargo: 'Síndico' } },
    ana2!,
    semValor!,
    semContato,
  ])
  expect(conferidos.map(({ problemas }) => problemas)).toEqual([
    [],
    [],
    ['repete Linha 2 — Ana (a mesma pessoa não recebe dois documentos)'],
    ['faltou {{valor}}', 'faltou {{cargo}}'],
    ['faltou {{valor}}', 'sem e-mail nem celular válido na ficha — complete a ficha'],
  ])
  expect(conferir([rui!], { cargo: 'x' }, 'Sou {{função}}.').map(({ problemas }) => problemas)).toEqual([
    ['{{função}} sairia assim mesmo no papel: entre chaves, só letras sem acento, números e "_".'],
  ])
  // O cadastro vale mais que a planilha, e a planilha, mais que o que se escreveu para todos.
  const [conferida] = conferir([{ ...ana1!, extras: { cargo: 'Outro', valor: 'R$ 5' } }], { valor: 'R$ 1' })
  // Cargo stays "Vigilante" from the ficha against "Outro"; valor is "R$ 5" from the extras
  // against "R$ 1" from livres.
  expect(conferida?.valores).toMatchObject({ cargo: 'Vigilante', valor: 'R$ 5' })
})

test('quem já recebeu o documento, e não respondeu, não recebe outro; com outro título, recebe', () => {
  const conferidos = conferir(daPlanilha('Rui Paz;rui@fora.example;;;1', 'Zoé Reis;zoe@fora.example;;;1'), {
    cargo: 'x',
  })
  // By default a document still under way, sent to Rui's e-mail partly in capitals, which must
  // still count as his.
  const enviado = (mudanca: Partial<Envelope> = {}) =>
    ({
      id: 'a',
      titulo: 'Termo — Rui Paz',
      situacao: 'em_curso',
      criadoEm: '2026-06-01T13:00:00.000Z',
      prazoEm: '2026-06-20T13:00:00.000Z',
      signatarios: [{ nome: 'Rui', email: 'RUI@fora.example', papel: 'assinar' }],
      ...mudanca,
    }) as Envelope
  const quemRecebe = (documento: Envelope) =>
    separarQuemJaRecebeu(conferidos, base.titulo, [documento], '2026-06-05T13:00:00.000Z').map(({ ok }) => ok)
  // Rui is held back and Zoé isn't. Any one of the three changes below sets him free again:
  // another title, a cancellation or the bin.
  expect(quemRecebe(enviado())).toEqual([false, true])
  expect(quemRecebe(enviado({ titulo: 'Outro — Rui Paz' }))).toEqual([true, true])
  expect(quemRecebe(enviado({ canceladoEm: '2026-06-02T13:00:00.000Z' }))).toEqual([true, true])
  expect(quemRecebe(enviado({ naLixeira: true }))).toEqual([true, true])
})

test('quem tem o e-mail de um colega que já recebeu o documento ainda recebe o seu', () => {
  const doCasal = daPlanilha('Rui Paz;casal@fora.example;;52998224725;1')
  const documento = (cpf: string | null) =>
    ({
      id: 'a',
      titulo: 'Termo — Rui Paz',
      situacao: 'em_curso',
      criadoEm: '2026-06-01T13:00:00.000Z',
      signatarios: [{ nome: 'Zoé', email: 'casal@fora.example', cpf, papel: 'assinar' }],
    }) as Envelope
  const recebe = (cpf: string | null) =>
    separarQuemJaRecebeu(conferir(doCasal, { cargo: 'x' }), base.titulo, [documento(cpf)], '2026-06-05T13:00:00.000Z')
  // With another CPF in the earlier document they are two people and he still receives; with his
  // own, or with none to tell them apart, the shared e-mail holds him back.
  expect([CPF, '52998224725', null].map(cpf => recebe(cpf)[0]!.ok)).toEqual([true, false, false])
})

test('as pessoas vão na ordem dos papéis, e a empresa acrescentada ao lote, no fim', () => {
  const empresa = novoPapelDaEmpresa([])
  const papeis = [
    { ...empresa, ordem: 1 },
    papelPadrao(config, { id: 'p2', ordem: 2 }),
    papelPadrao(config, { id: 'p3', ordem: 3, rotulo: 'Testemunha', origem: 'livre' }),
  ]
  const modelo = { id: 'm', ...modeloEmBranco('texto', config, ''), papeis }
  const { pessoa } = monta.daFicha(ana)
  const com = (nome: string, papelDoModelo?: string) => ({ ...pessoa, id: nome, nome, papelDoModelo })
  expect(papelDeQuemRecebe(modelo)?.id).toBe('p2')
  const fixos = [com('Testemunha', 'p3'), com('Diretora', empresa.id)]
  // The fixed people come out of order and the extra one has no papelDoModelo: the roles give 1, 2
  // and 3, and the extra takes the next number, 4.
  const ordenadas = pessoasDoDocumento({ modelo, fixos, extras: [com('Empresa')] }, com('Ana', 'p2'))
  expect(ordenadas.map(({ nome, ordem }) => `${ordem} ${nome}`)).toEqual([
    '1 Diretora',
    '2 Ana',
    '3 Testemunha',
    '4 Empresa',
  ])
})

test.each([
  ['Termo de uso — {{nome}}', 'envio-em-massa-Termo de uso  nome.csv'],
  ['!!!', 'envio-em-massa-relatorio.csv'],
])('o resultado de "%s" chama-se %s', (titulo, nome) => expect(nomeDoRelatorio(titulo)).toBe(nome))

test('num lote, o pedido de uma pessoa é sempre o mesmo, venha ela na linha que vier; a falha fica com quem falhou', async () => {
  const enviar = vi.spyOn(clienteDeAssinaturas, 'enviar')
  const dono = { orgId: 'alfa', uid: 'rh' }
  const pdf = { caminho: 'orgs/alfa/assinaturas/modelos/m.pdf', paginas: 1, hash: '' }
  const modelo = { id: 'm', ...modeloEmBranco('pdf', config, ''), nome: 'Termo', pdf }
  const mandar = async (loteId: string, ...linhas: string[]) => {
    const conferido = conferir(daPlanilha(...linhas), { cargo: 'x' }).at(-1)!
    const lote = {
      base: { ...base, loteId },
      modelo,
      pdf: null,
      fixos: [],
      extras: [],
      marcaDe: () => ({ empresa: '' }),
    }
    return enviarAUm(lote, conferido, dono)
  }
  // The faked answer repeats the channel asked for, so the detail of the result depends on
  // canalDoLink.
  enviar.mockImplementation(async (_, { signatarios: [quem] }) => ({
    envelopeId: 'a1',
    codigoVerificacao: '',
    links: [{ signatarioId: quem!.id, nome: '', link: '', enviadoPor: quem!.canalDoLink }],
  }))
  const rui = 'Rui Paz;rui@fora.example;;;1'
  expect(await mandar('lote1', rui)).toMatchObject({ ok: true, envelopeId: 'a1', detalhe: 'Enviado' })
  await mandar('lote1', 'Zoé Reis;zoe@fora.example;;;1', rui)
  await mandar('lote2', rui)
  // Bia has just a mobile and there is no WhatsApp channel in capacidades, so her link is left for
  // the sender to deliver.
  expect(await mandar('lote1', 'Bia Luz;;21987654321;;1')).toMatchObject({
    detalhe: 'Criado — copie o link no documento e mande você.',
  })
  const [primeiro, deNovo, outroLote, outraPessoa] = enviar.mock.calls.map(([, , chave]) => chave)
  expect(primeiro).toMatch(/^[\w-]{1,64}$/)
  expect(deNovo).toBe(primeiro)
  expect(new Set([primeiro, outroLote, outraPessoa]).size).toBe(3)

  // A refusal by the server comes back as a result with ok false, not as an exception, and keeps
  // its message.
  enviar.mockRejectedValue(Object.assign(new Error('A ficha não existe mais.'), { code: 'failed-precondition' }))
  expect(await mandar('lote1', rui)).toEqual({
    chave: 'l:2',
    nome: 'Linha 2 — Rui Paz',
    ok: false,
    detalhe: 'A ficha não existe mais.',
  })
})
