/*
 * Exercises the decisions taken at the door: who may enter, leave or swap, which night a person
 * belongs to, and how a number, a face or a supplier credential leads to someone. The cases share
 * one night that crosses midnight, 20 October 21:00 to 05:00, with both Vigilante places taken by
 * ana and beto. Each test changes copies of that night, so the shared objects stay as they are.
 * Times are built with a helper and passed in as agora, which keeps the results independent of the
 * real clock.
 */
import { expect, test } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { descritorDeExemplo } from '@/ponto/rosto/demonstracao/descritorDeExemplo'
import { instanteDaHora } from '../noite/horasDaNoite'
import type { Escalado, Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { acharPeloNumero } from './acharPeloNumero'
import { decidirNaPorta, type QuemEstaNaPorta } from './decisaoDaPorta'
import {
  type CredencialDoTotem,
  credencialDeAgora,
  juntarRostosDeFornecedores,
  recusaDaPassagem,
} from './fornecedoresNaPorta'
import { noiteDaPessoa, noitesDaPorta } from './noitesDaPorta'
import { COMECO_DA_PROCURA, olharRosto } from './reconhecer'

const escalado = (prestadorId: string, campos: Partial<Escalado> = {}): Escalado => ({
  prestadorId,
  nome: prestadorId,
  funcao: 'Vigilante',
  confirmacao: 'confirmado',
  ...campos,
})
/**
 * The times drive many cases below: arrival at 20:00, exit released at 04:30 and the end at 05:00,
 * the last two falling on the next calendar day.
 */
const noite = {
  id: 'e1',
  data: '2026-10-20',
  horaChegada: '20:00',
  horaInicio: '21:00',
  horaFim: '05:00',
  horaLiberaSaida: '04:30',
  vagas: [{ funcao: 'Vigilante', quantidade: 2 }],
  escalados: [escalado('ana'), escalado('beto')],
  status: 'Confirmado',
} as Evento
const ana: Prestador = { id: 'ana', nome: 'Ana Lima', status: 'Ativo', funcoes: ['Vigilante'] }
/**
 * Same function as ana but absent from escalados, which makes her the outsider in the swap cases.
 */
const dani: Prestador = { ...ana, id: 'dani', nome: 'Dani Reis' }
/**
 * Gives the instant in milliseconds; pass dia for hours after midnight, since the default is the
 * date the night starts.
 */
const as = (hora: string, dia = '2026-10-20') => instanteDaHora(dia, hora)!
/**
 * Someone who came in at 20:10 and is still inside. The "já entrou" case expects that same hour in
 * its sentence.
 */
const entrou = (prestadorId: string, campos: Partial<PresencaDeEvento> = {}) =>
  ({ prestadorId, entradaEm: new Date(as('20:10')).toISOString(), saidaEm: null, ...campos }) as PresencaDeEvento
const todos = [entrou('ana'), entrou('beto')]
/**
 * An input that is let in as it stands, so each row overrides only what it puts to the test. The
 * position is the centre of a 50 m fence; 0.01 degree of latitude is about 1.1 km, well outside
 * it.
 */
const base: QuemEstaNaPorta = {
  acao: 'entrada',
  pessoa: ana,
  evento: noite,
  presencas: [],
  cerca: { lat: 0, lng: 0, raioM: 50, bloquearFora: true },
  posicao: { lat: 0, lng: 0 },
  agora: as('20:30'),
  barraCnvVencida: true,
}
/**
 * Both members are inside, so an exit is not refused for lack of a check-in.
 */
const saida = { acao: 'saida' as const, presencas: todos }
/**
 * Expired the day before the night starts.
 */
const vencida = { ...ana, cnvValidade: '2026-10-19' }

// Each row gives a title, the changes to base and the part of the decision that matters. Several
// rows break two rules at once to pin down which is reported, such as an earlier check-in winning
// over being far away.
test.each<[string, Partial<QuemEstaNaPorta>, object]>([
  ['quem é da equipe entra', {}, { decisao: 'entrar', cnvVencida: false }],
  ['bloqueada, nem sai', { ...saida, pessoa: { ...ana, status: 'Bloqueado' } }, { motivo: 'cadastro_bloqueado' }],
  ['já entrou', { presencas: todos }, { motivo: 'ja_fez_checkin', frase: expect.stringContaining('às 20:10') }],
  [
    'a saída justificada pela coordenação é uma saída',
    { ...saida, presencas: [entrou('ana', { saidaJustificada: 'passou mal' })] },
    { motivo: 'ja_fez_checkout' },
  ],
  ['sair sem ter entrado', { acao: 'saida' }, { motivo: 'checkout_sem_checkin' }],
  ['já entrou vem antes da cerca', { presencas: todos, posicao: { lat: 1, lng: 0 } }, { motivo: 'ja_fez_checkin' }],
  ['longe da casa', { posicao: { lat: 0.01, lng: 0 } }, { motivo: 'fora_da_cerca' }],
  ['sem sinal de GPS, entra', { posicao: null }, { decisao: 'entrar' }],
  ['a saída só se libera de madrugada', { ...saida, agora: as('23:00') }, { motivo: 'checkout_antes_da_hora' }],
  ['e depois dela se sai', { ...saida, agora: as('04:30', '2026-10-21') }, { decisao: 'sair' }],
  ['CNV vencida barra', { pessoa: vencida }, { motivo: 'cnv_vencida', detalhe: 'CNV venceu em 19/10/2026' }],
  ['ou só fica marcada', { pessoa: vencida, barraCnvVencida: false }, { decisao: 'entrar', cnvVencida: true }],
  ['de fora, no lugar de quem falta', { pessoa: dani, presencas: [entrou('ana')] }, { decisao: 'trocar', vagas: [] }],
  [
    'com a escala fechada, nem assim',
    { pessoa: dani, evento: { ...noite, escalaFechadaEm: '2026-10-20T20:00:00Z' } },
    { motivo: 'escala_fechada' },
  ],
  [
    'ninguém falta e a função está completa',
    { pessoa: dani, presencas: todos },
    {
      motivo: 'vagas_preenchidas',
      frase:
        'Dani, você não está na escala: as vagas de Vigilante já estão todas preenchidas, e não há ninguém faltando para substituir. Fale com o coordenador.',
    },
  ],
  [
    'o evento não tem a função dela',
    { pessoa: { ...dani, funcoes: ['Brigadista'] }, presencas: todos },
    { motivo: 'fora_da_escala', frase: expect.stringContaining('não tem vaga da sua função') },
  ],
  [
    'o cadastro feito na porta serve a qualquer vaga aberta',
    {
      pessoa: { ...dani, funcoes: ['Vigilante'], provisorio: true },
      presencas: todos,
      evento: { ...noite, vagas: [...noite.vagas, { funcao: 'Copa', quantidade: 1 }] },
    },
    { decisao: 'trocar', vagas: ['Copa'] },
  ],
  [
    'se ofereceu e não foi escalada',
    { pessoa: dani, presencas: todos, evento: { ...noite, disponiveis: [{ prestadorId: 'dani' }] } as Evento },
    { motivo: 'disponivel_nao_escalado' },
  ],
  [
    'quem recusou o convite e veio ocupa a vaga que deixou',
    { evento: { ...noite, escalados: [escalado('ana', { confirmacao: 'recusado' }), escalado('beto')] } },
    { decisao: 'trocar', vagas: ['Vigilante'] },
  ],
])('%s', (_, muda, esperado) => {
  // The spread is shallow: a row that changes evento or pessoa must supply the whole object.
  // toMatchObject ignores fields the row does not mention.
  expect(decidirNaPorta({ ...base, ...muda })).toMatchObject(esperado)
})

test('a porta atende a noite que começou ontem até a de hoje abrir; a encerrada só aparece sozinha', () => {
  const hoje = { ...noite, id: 'e2', data: '2026-10-21' }
  const ids = (agora: number, ...eventos: Evento[]) => noitesDaPorta(eventos, agora).map(({ id }) => id)
  // Five hours before arrival is still too early. The 16:30 case below shows the door already open
  // three and a half hours before, so the opening falls between the two.
  expect(ids(as('15:00'), noite)).toEqual([])
  // At 02:00 the night of the 20th is still running and the one of the 21st has not opened.
  expect(ids(as('02:00', '2026-10-21'), noite, hoje)).toEqual(['e1'])
  // Once today opens it comes first, but yesterday's night stays in the list behind it.
  expect(ids(as('16:30', '2026-10-21'), noite, hoje)).toEqual(['e2', 'e1'])
  const encerrada = { ...noite, status: 'Encerrado' as const }
  // A closed night gives way when another one is available; the next line shows it still listed
  // when it is alone. A cancelled one is not listed even then.
  expect(ids(as('16:30', '2026-10-21'), encerrada, hoje)).toEqual(['e2'])
  expect(ids(as('02:00', '2026-10-21'), encerrada)).toEqual(['e1'])
  expect(ids(as('02:00', '2026-10-21'), { ...noite, status: 'Cancelado' })).toEqual([])
})

test('com uma festa emendada na outra, cada um entra e sai na dele', () => {
  // Changes only prestadorId; nome is still that of the first member, which does not matter to
  // these cases.
  const equipe = (prestadorId: string) => ({ ...noite.escalados[0]!, prestadorId })
  const dela = { ...noite, id: 'ontem', escalados: [equipe('ana'), equipe('beto')] }
  const hoje = { ...noite, id: 'hoje', data: '2026-10-21', escalados: [equipe('ana'), equipe('caio')] }
  // No saidaEm means ana is still inside yesterday's night.
  const dentro = { eventoId: 'ontem', prestadorId: 'ana', saidaEm: null } as PresencaDeEvento
  // Reassigned between checks; qual reads it at the moment of each call.
  let agora = as('04:30', '2026-10-21')
  const qual = (acao: 'entrada' | 'saida', id: string, ...presencas: PresencaDeEvento[]) =>
    noiteDaPessoa([hoje, dela], presencas, acao, id, agora).id
  // ana is on both teams and it is 04:30. Leaving follows her open presence, while entering skips
  // the night she is already in.
  expect(qual('saida', 'ana', dentro)).toBe('ontem')
  expect(qual('entrada', 'ana', dentro)).toBe('hoje')
  // beto belongs only to yesterday's team and has not come in, so his own night wins although
  // today's is listed first.
  expect(qual('entrada', 'beto')).toBe('ontem')
  // Quem já trabalhou numa pode substituir alguém na outra.
  expect(qual('entrada', 'beto', { ...dentro, prestadorId: 'beto', saidaEm: noite.data })).toBe('hoje')
  // With no team and no presence to go by, the first night in the list is taken.
  expect(qual('saida', 'dani')).toBe('hoje')
  // Entrou na segunda sem sair da primeira.
  const nasDuas = [dentro, { ...dentro, eventoId: 'hoje' }]
  // With two open presences the older night is closed first, and that still holds ten minutes
  // after its 05:00 end. A day later, when today's night has ended too, the exit goes to today's.
  expect(qual('saida', 'ana', ...nasDuas)).toBe('ontem')
  agora = as('05:10', '2026-10-21')
  expect(qual('saida', 'ana', ...nasDuas)).toBe('ontem')
  agora = as('05:10', '2026-10-22')
  expect(qual('saida', 'ana', ...nasDuas)).toBe('hoje')
  // Acabada a primeira, quem lhe faltou já só pode vir à segunda; quem se esqueceu de sair ainda sai.
  agora = as('05:10', '2026-10-21')
  // At 05:10 beto can no longer enter yesterday's night, but ana's open presence there can still
  // be closed.
  expect([qual('entrada', 'beto'), qual('saida', 'ana', dentro)]).toEqual(['hoje', 'ontem'])
})

test('o CPF vem antes do telefone, e um telefone de duas pessoas pede o CPF', () => {
  // Stripped of punctuation, b's CPF has the same eleven digits as the phone shared by a and b, so
  // one typed number can match in both ways.
  const pessoas = [
    { id: 'a', nome: 'A', cpf: '111', telefone: '(71) 98765-4321' },
    { id: 'b', nome: 'B', cpf: '719.876.543-21', telefone: '(71) 98765-4321' },
    { id: 'c', nome: 'C', telefone: '71 3333-4444' },
  ]
  expect(acharPeloNumero('71987654321', pessoas)).toMatchObject({ pessoa: { id: 'b' } })
  expect(acharPeloNumero('71987654321', pessoas.slice(0, 1))).toMatchObject({ pessoa: { id: 'a' } })
  // With b no longer matching by CPF, the shared phone finds two people and the answer asks for
  // the CPF instead of choosing one.
  expect(acharPeloNumero('(71) 98765-4321', [pessoas[0]!, { ...pessoas[1]!, cpf: '' }])).toEqual({ falta: 'cpf' })
  expect(acharPeloNumero('7133334444', pessoas)).toMatchObject({ pessoa: { id: 'c' } })
  // Nine digits, one short of the minimum of ten, so nobody is searched for. The next case is long
  // enough but matches no one, hence a different answer.
  expect(acharPeloNumero('713333444', pessoas)).toEqual({ falta: 'numero' })
  expect(acharPeloNumero('71000000000', pessoas)).toEqual({ falta: 'cadastro' })
})

/**
 * Building the descriptor from the id lets a test present the same face again just by repeating
 * the id.
 */
const rosto = (id: string) => ({ funcionarioId: id, nome: id, descriptor: descritorDeExemplo(id) })

test('duas leituras seguidas identificam; logo depois de se registrar, a pessoa espera', () => {
  const listas = { daNoite: [rosto('ana')], todos: [rosto('ana'), rosto('dani')] }
  const olhar = { ...listas, excluidos: new Set<string>(), recentes: new Map<string, number>(), agora: 100_000 }
  const primeira = olharRosto(COMECO_DA_PROCURA, descritorDeExemplo('dani'), olhar)
  expect(primeira).toMatchObject({ procura: { linha: 'Confirmando dani...' } })
  // The state returned by the first reading must be passed on; starting again from
  // COMECO_DA_PROCURA would lose the count and never identify anyone.
  const segunda = olharRosto(primeira.procura, descritorDeExemplo('dani'), olhar)
  expect(segunda.achado?.candidate.funcionarioId).toBe('dani')
  // dani registered at 50,000 ms and it is now 100,000 ms, so 50 s later she is still told to
  // wait, even with the second matching reading.
  const recente = olharRosto(primeira.procura, descritorDeExemplo('dani'), {
    ...olhar,
    recentes: new Map([['dani', 50_000]]),
  })
  expect(recente.procura.linha).toBe('Registro recente — aguarde um instante.')
  expect(recente.achado).toBeUndefined()
  // Excluding dani leaves no one who matches: the run of readings is dropped and the reading
  // counts as finding nobody.
  const naoSouEu = olharRosto(primeira.procura, descritorDeExemplo('dani'), { ...olhar, excluidos: new Set(['dani']) })
  expect(naoSouEu.procura).toMatchObject({ seguidas: null, semNinguem: 1 })
})

test.each([
  ['o rosto de quem não é da equipe não é o de um colega parecido', 0.42, [], 'caio'],
  ['quem é da equipe entra, ainda que alguém de fora se pareça com ele', 0.28, [], 'bruno'],
  ['quem disse que não é Caio ainda pode ser Bruno', 0.42, ['caio'], 'bruno'],
])('%s', (_, doBruno, excluidos, quem) => {
  // One-number descriptors read against 0, so a smaller number means a closer face. Caio at 0.26
  // beats Bruno at 0.42, but Bruno at 0.28 wins because he is on the team and nearly as close.
  // With Caio excluded, Bruno at 0.42 is still ahead of Dora at 0.45.
  const daNoite = [{ funcionarioId: 'bruno', descriptor: [doBruno] }]
  const deFora = [
    { funcionarioId: 'caio', descriptor: [0.26] },
    { funcionarioId: 'dora', descriptor: [0.45] },
  ]
  const { procura } = olharRosto(COMECO_DA_PROCURA, [0], {
    daNoite,
    todos: [...daNoite, ...deFora],
    excluidos: new Set(excluidos),
    recentes: new Map(),
    agora: 0,
  })
  // One reading is enough here: seguidas holds the candidate awaiting confirmation, not yet an
  // identified person.
  expect(procura.seguidas?.id).toBe(quem)
})

test('quem trabalha dos dois lados entra pelo fornecedor, se não estiver na equipe da noite', () => {
  // By default each credential points to ana as the same person on the staff side and belongs to
  // group g.
  const credencial = (pessoaId: string, campos: Partial<CredencialDoTotem> = {}) =>
    ({
      credencialId: `c-${pessoaId}`,
      pessoaId,
      pessoaNome: pessoaId,
      grupo: 'g',
      descriptor: descritorDeExemplo(pessoaId),
      prestadorIdMesmaPessoa: 'ana',
      ...campos,
    }) as CredencialDoTotem
  const listas = { daNoite: [rosto('ana')], todos: [rosto('ana'), rosto('dani')] }
  const credenciais = [credencial('x'), credencial('y')]
  const juntos = juntarRostosDeFornecedores(listas, credenciais, new Set())
  expect(juntos.todos.map(({ funcionarioId }) => funcionarioId)).toEqual(['dani', 'fornecedor/g'])
  expect(juntos.daNoite).toMatchObject([{ nome: 'x', amostras: [credenciais[1]!.descriptor] }])
  // With ana on the team her staff face stays, and the very same list comes back.
  expect(juntarRostosDeFornecedores(listas, credenciais, new Set(['ana'])).todos).toBe(listas.todos)

  const acesso = { credencialId: 'c-x', tipo: 'entrada' as const, em: new Date(as('19:00')).toISOString() } as never
  // An open entry refuses another entry but allows the exit; with no access recorded, it is the
  // exit that is refused.
  expect(recusaDaPassagem(credencial('x'), [acesso], 'entrada')).toBe(
    'x já entrou às 19:00. Para SAIR, toque em CHECK-OUT (azul).',
  )
  expect(recusaDaPassagem(credencial('x'), [acesso], 'saida')).toBeNull()
  expect(recusaDaPassagem(credencial('x'), [], 'saida')).toContain('ainda não registrou a ENTRADA')

  const nasDuas = [credencial('x', { eventoId: 'ontem' }), credencial('y', { eventoId: 'hoje' })]
  // With nobody inside, the order of the nights decides and today's credential wins. The open
  // entry on c-x then outweighs that order, since that is the one to close.
  expect(credencialDeAgora(nasDuas, [], ['hoje', 'ontem'])).toBe(nasDuas[1])
  expect(credencialDeAgora(nasDuas, [acesso], ['hoje', 'ontem'])).toBe(nasDuas[0])
  expect(credencialDeAgora(nasDuas.slice(0, 1), [], ['hoje', 'ontem'])).toBe(nasDuas[0])

  // Quem se esqueceu de sair da noite que já acabou entra na de hoje, e é desta que sai.
  const dentroDaDeHoje = {
    credencialId: 'c-y',
    tipo: 'entrada' as const,
    em: new Date(as('23:00')).toISOString(),
  } as never
  // The last argument lists only today's night, so the entry forgotten in yesterday's no longer
  // holds the person there.
  expect(credencialDeAgora(nasDuas, [acesso], ['hoje', 'ontem'], ['hoje'])).toBe(nasDuas[1])
  expect(credencialDeAgora(nasDuas, [acesso, dentroDaDeHoje], ['hoje', 'ontem'])).toBe(nasDuas[1])
  // A lone credential is still returned although its night is not in that last list, so a
  // forgotten exit can be registered.
  expect(credencialDeAgora(nasDuas.slice(0, 1), [acesso], ['hoje', 'ontem'], ['hoje'])).toBe(nasDuas[0])
})
