/*
 * Checks the rules for a traffic fine: reading a raw record, finding who had the car at the hour
 * of the infraction, counting the days left to name the driver, and changing the fine's status.
 * Most histories start as inspections read by lerVistoria and joined by montarUsos, so the rules
 * are tried on uses built by the program's own code. quemDirigia, provaAPosse, prazoDaIndicacao
 * and pendenciasDaSituacaoDaMulta receive the current moment or day as an argument, which keeps
 * the fixed dates below giving the same answers.
 */
import { describe, expect, it, test } from 'vitest'
import { normalizarManutencao } from '../consertar/manutencao'
import { lerVistoria } from '../regras/vistoria'
import { montarUsos } from '../usos/usos'
import {
  aindaSeIndica,
  errosDaMulta,
  indicacaoDaMulta,
  lerMulta,
  mudancaDaSituacao,
  pendenciasDaSituacaoDaMulta,
  prazoDaIndicacao,
  provaAPosse,
  quemDirigia,
  quemSePodeEscolher,
} from './multa'

// An impossible number becomes null instead of being rounded or pulled into range: 41, 2.5 and -1
// are all dropped, while 7 stays.
test('os pontos e o valor que não podem ser verdade não se leem', () => {
  const lida = (dados: object) => lerMulta(dados, 'm')
  expect([41, 2.5, -1, 7].map(pontos => lida({ pontos }).pontos)).toEqual([null, null, null, 7])
  // A driver with a uid but no name is read as no driver at all, an unknown status falls back to
  // 'a-indicar', and month 13 leaves an empty date. One bad field does not make the whole record
  // unreadable.
  expect(lida({ valorCentavos: -5, condutor: { uid: 'ana' }, situacao: 'x', recebidaEm: '2026-13-01' })).toMatchObject({
    valorCentavos: null,
    condutor: null,
    situacao: 'a-indicar',
    recebidaEm: '',
  })
})

test('o prazo não pode vir antes de a notificação chegar', () => {
  const multa = lerMulta(
    {
      veiculoId: 'c',
      auto: '1',
      infracaoEm: '2026-06-05T14:00:00Z',
      recebidaEm: '2026-06-20',
      prazoIndicacao: '2026-06-19',
    },
    'm',
  )
  // The deadline of the 19th is one day before the arrival on the 20th. The amount was left out of
  // the record, so its own message comes in the same answer: one error does not hide another.
  expect(errosDaMulta(multa)).toMatchObject({
    prazoIndicacao: 'A data-limite vem antes de a notificação chegar: confira as duas datas no papel.',
    valorCentavos: 'O valor da multa.',
  })
})

describe('quem dirigia', () => {
  // Later than every infraction and inspection in this block, so a use without a return is still
  // open at this moment.
  const AGORA = '2026-06-30T12:00:00Z'
  // `em` is a day and time such as '03T08:00', completed to 2026-06-03T08:00:00-03:00. The uid is
  // the name in lower case, so 'Bia' is expected back as 'bia'.
  const vistoria = (id: string, tipo: string, em: string, quem: string) =>
    lerVistoria(
      { tipo, em: `2026-06-${em}:00-03:00`, veiculoId: 'c', motoristaUid: quem.toLowerCase(), motoristaNome: quem },
      id,
    )
  const ANA = vistoria('r1', 'Retirada', '01T08:00', 'Ana')
  // Ana's withdrawal has no return, while Bia's use runs from 08:00 to 18:00 on the 3rd. A use
  // takes the id of its withdrawal, which is why the results below speak of 'r1' and 'r2' and not
  // of 'd2'.
  const BIA = [vistoria('r2', 'Retirada', '03T08:00', 'Bia'), vistoria('d2', 'Devolução', '03T18:00', 'Bia')]
  const quando = (em: string, ...vistorias: (typeof ANA)[]) =>
    quemDirigia(`2026-06-${em}:00-03:00`, { usos: montarUsos(vistorias, []), manutencoes: [] }, AGORA)

  it('é quem tinha o carro na hora', () => {
    expect(quando('03T10:00', ...BIA)).toMatchObject({
      condutor: { uid: 'bia', nome: 'Bia', origem: 'uso', usoId: 'r2' },
      explicacao: 'Bia retirou o carro às 08:00 de 03/06/2026 e devolveu às 18:00 — a infração foi às 10:00.',
    })
    expect(quando('01T14:00', ANA).explicacao).toContain('ainda estava com o carro')
    // Num uso de vários dias, sem o dia a infração parecia ter sido depois da devolução.
    expect(quando('03T20:00', BIA[0]!, vistoria('d3', 'Devolução', '05T09:00', 'Bia')).explicacao).toBe(
      'Bia retirou o carro às 08:00 de 03/06/2026 e devolveu às 09:00 de 05/06/2026 — a infração foi às 20:00.',
    )
  })

  it('depois de uma devolução esquecida, não se acusa ninguém', () => {
    // Ana's r1 was never closed, yet the car went out with Bia on the 3rd. On the 5th Bia has
    // already returned it, so r1 is the one candidate. At 10:00 on the 3rd Bia's use covers the
    // hour, but the open r1 still casts doubt: nobody is named and both are offered, Bia first.
    expect(quando('05T10:00', ANA, ...BIA)).toMatchObject({ condutor: null, candidatos: [{ id: 'r1' }] })
    expect(quando('03T10:00', ANA, ...BIA)).toMatchObject({ condutor: null, candidatos: [{ id: 'r2' }, { id: 'r1' }] })
    // Bia devolveu-o, e depois dela já ninguém duvida de quem o levou.
    const RUI = vistoria('r5', 'Retirada', '04T08:00', 'Rui')
    expect(quando('04T10:00', ANA, ...BIA, RUI).condutor).toMatchObject({ uid: 'rui' })
    // Antes de o carro sair com outra pessoa, ainda era dela.
    expect(quando('02T10:00', ANA, ...BIA).condutor).toMatchObject({ uid: 'ana' })
  })

  it('quem trouxe o carro que outro levou também se oferece para escolher', () => {
    // 18:00 on the 2nd falls after Ana took the car on the 1st and before Bia brings it back at
    // 21:00.
    const infracaoEm = '2026-06-02T18:00:00-03:00'
    const nomes = (...vistorias: (typeof ANA)[]) => {
      const historia = { usos: montarUsos(vistorias, []), manutencoes: [] }
      // quemSePodeEscolher starts from the answer of quemDirigia, so both must get the same
      // history and hour. A certain driver comes with origem 'uso'. In doubt, whoever took the car
      // and whoever returned it come as 'manual', so picking one does not claim a recorded use as
      // proof.
      return quemSePodeEscolher(quemDirigia(infracaoEm, historia, AGORA), historia, infracaoEm, AGORA).map(
        ({ nome, origem }) => [nome, origem],
      )
    }
    const DE_BIA = vistoria('d1', 'Devolução', '02T21:00', 'Bia')
    expect(nomes(ANA)).toEqual([['Ana', 'uso']])
    expect(nomes(ANA, DE_BIA)).toEqual([
      ['Ana', 'manual'],
      ['Bia', 'manual'],
    ])
    // Cada uma uma vez, por muitos usos que tenham no dia, e ninguém que já não tem nome.
    const outraVez = [vistoria('r2', 'Retirada', '02T07:00', 'Ana'), vistoria('d2', 'Devolução', '02T08:00', 'Bia')]
    const semNome = [vistoria('r3', 'Retirada', '02T05:00', 'Ana'), vistoria('d3', 'Devolução', '02T06:00', 'Caio')]
    // The name is emptied after the reading, so r3 keeps Ana as the one who took the car but has a
    // nameless person returning it, who must not show up as a choice.
    semNome[1]!.motoristaNome = ''
    const cedo = vistoria('r1', 'Retirada', '02T09:00', 'Ana')
    // Three uses, 05:00 to 06:00, 07:00 to 08:00 and 09:00 to 10:00, all end before 18:00 and
    // count as uses of the day. Ana appears in three of them and Bia in two, and each is listed
    // once.
    const dia = [...semNome, ...outraVez, cedo, vistoria('d1', 'Devolução', '02T10:00', 'Bia')]
    expect(nomes(...dia).map(([nome]) => nome)).toEqual(['Ana', 'Bia'])
  })

  it('o que outra pessoa devolveu não acusa quem o retirou, a não ser que ela só o devolvesse para sair com ele', () => {
    const DE_BIA = vistoria('d1', 'Devolução', '02T21:00', 'Bia')
    expect(quando('02T18:00', ANA, DE_BIA)).toMatchObject({
      condutor: null,
      candidatos: [{ id: 'r1' }],
      explicacao: 'Ana retirou o carro, e quem o devolveu foi Bia: confira e escolha quem dirigia.',
    })
    // Bia returns the car at 21:00 and takes it out at 21:01. Her return is then read as the
    // handover before her own trip, and the hours before it belong to Ana again.
    expect(quando('02T18:00', ANA, DE_BIA, vistoria('r2', 'Retirada', '02T21:01', 'Bia')).condutor?.uid).toBe('ana')
  })

  // Each entry gives the identity fields that replace those of an inspection. On the gate's phone
  // the uid is 'portaria' whoever drives, so people are told apart by funcionarioId and, when that
  // is empty, by the name alone.
  const PORTAS = {
    'na sua conta': (quem: string) => ({ motoristaUid: quem }),
    'escalado, no telefone do posto': (quem: string) => ({ motoristaUid: 'portaria', funcionarioId: `f-${quem}` }),
    'só pelo nome, no telefone do posto': () => ({ motoristaUid: 'portaria', funcionarioId: '' }),
  }
  // Three ways out times three ways back make nine pairs, including mixed ones where the same
  // person has a different uid at each end.
  const ENTRE_PORTAS = Object.values(PORTAS).flatMap(saida =>
    Object.values(PORTAS).map(volta => [saida, volta] as const),
  )

  it('quem o levou e quem o trouxe dizem-no na sua conta ou no telefone do posto, e a resposta é a mesma', () => {
    for (const [saida, volta] of ENTRE_PORTAS) {
      const por = (porta: typeof saida, feita: typeof ANA) => ({ ...feita, ...porta(feita.motoristaUid) })
      // Compares names and not uids, because two of the three ways leave 'portaria' as the uid.
      const trazidoPor = (quem: string, ...depois: (typeof ANA)[]) =>
        quando('02T18:00', por(saida, ANA), por(volta, vistoria('d1', 'Devolução', '02T21:00', quem)), ...depois)
          .condutor?.nome
      const saiuLogo = (quem: string) => por(volta, vistoria('r2', 'Retirada', '02T21:01', quem))
      // In order: Ana returns it herself, so she drove; Bia returns it, so nobody is named; Bia
      // returns it and leaves with it a minute later, so it was Ana; Bia returns it and Caio
      // leaves with it, which does not explain why Bia had it, so nobody is named.
      expect([
        trazidoPor('Ana'),
        trazidoPor('Bia'),
        trazidoPor('Bia', saiuLogo('Bia')),
        trazidoPor('Bia', saiuLogo('Caio')),
      ]).toEqual(['Ana', undefined, 'Ana', undefined])
    }
  })

  it('o carro que já saiu da frota não acusa quem o retirou por último: as multas de quem o comprou ainda chegam', () => {
    const infracaoEm = '2026-06-20T10:00:00-03:00'
    const quem = (foraDeUso: boolean, ...vistorias: (typeof ANA)[]) => {
      const historia = { usos: montarUsos(vistorias, []), manutencoes: [], foraDeUso }
      const { condutor, candidatos } = quemDirigia(infracaoEm, historia, AGORA)
      // provaAPosse is asked about every use of the same history, to keep it in step with
      // quemDirigia: a use that stops naming the driver must stop serving as proof too.
      const provam = historia.usos.filter(uso => provaAPosse(uso, historia, infracaoEm, AGORA))
      return [condutor?.uid, candidatos.map(({ id }) => id), provam.map(({ id }) => id)]
    }
    expect(quem(false, ANA)).toEqual(['ana', [], ['r1']])
    // An open use of a car out of the fleet has no known end, so r1 drops from proof to candidate.
    // A return on the 21st, as in the next case, closes it after the infraction of the 20th, and
    // Ana is named again.
    expect(quem(true, ANA)).toEqual([undefined, ['r1'], []])
    expect(quem(true, ANA, vistoria('d1', 'Devolução', '21T08:00', 'Ana'))).toEqual(['ana', [], ['r1']])
    // Vendido só depois de sair com outra pessoa: na hora da infração ainda era da frota.
    expect(quem(true, ANA, vistoria('r4', 'Retirada', '21T08:00', 'Bia'))).toEqual(['ana', [], ['r1']])
  })

  it('corrigida a hora da infração, o uso de antes já não prova quem dirigia', () => {
    const usos = montarUsos([ANA, ...BIA], [])
    const provam = (em: string) =>
      usos
        .filter(uso => provaAPosse(uso, { usos, manutencoes: [] }, `2026-06-${em}:00-03:00`, AGORA))
        .map(({ id }) => id)
    // At 10:00 on the 3rd r2 counts as proof, although quemDirigia names nobody at that hour
    // because of the open r1. r1 itself no longer proves anything once the car has left with Bia,
    // and after her return at 18:00 no use does.
    expect([provam('02T10:00'), provam('03T10:00'), provam('03T19:00')]).toEqual([['r1'], ['r2'], []])
  })

  // The repair runs from 13:00Z on the 2nd to 11:00Z on the 5th, that is 10:00 and 08:00 at
  // -03:00. The start belongs to the workshop and the end does not: 09:59 is Ana's, 10:00 is not,
  // and 08:00 on the 5th is hers again.
  it.each([
    ['02T09:59', 'ana', ['r1']],
    ['02T10:00', undefined, []],
    ['04T10:00', undefined, []],
    ['05T08:00', 'ana', ['r1']],
  ])('o carro que foi de reboque para a oficina não acusa quem o tinha: em %s', (em, uid, provam) => {
    const conserto = { status: 'concluida', abertaEm: '2026-06-02T13:00:00Z', concluidaEm: '2026-06-05T11:00:00Z' }
    const historia = { usos: montarUsos([ANA], []), manutencoes: [normalizarManutencao(conserto, 'm')] }
    const infracaoEm = `2026-06-${em}:00-03:00`
    const { condutor, candidatos, explicacao } = quemDirigia(infracaoEm, historia, AGORA)
    expect(condutor?.uid).toBe(uid)
    expect(historia.usos.filter(uso => provaAPosse(uso, historia, infracaoEm, AGORA)).map(({ id }) => id)).toEqual(
      provam,
    )
    // Rows that name a driver stop here. The other two must still offer Ana's use and say since
    // when the car was in the workshop.
    if (uid) return
    expect(candidatos).toMatchObject([{ id: 'r1' }])
    expect(explicacao).toBe('O carro estava na oficina desde 02/06/2026: confira a placa e a hora.')
  })

  it('sem uso que cubra a hora, oferece os do dia', () => {
    // 20:00 on the 3rd is two hours after the return, so r2 is offered as a use of that day. A day
    // later there is nothing to offer.
    expect(quando('03T20:00', ...BIA)).toMatchObject({ condutor: null, candidatos: [{ id: 'r2' }] })
    expect(quando('04T20:00', ...BIA)).toMatchObject({ condutor: null, candidatos: [] })
    expect(quemDirigia('', { usos: [], manutencoes: [] }, AGORA).explicacao).toBe(
      'Sem a hora da infração não dá para saber quem dirigia.',
    )
  })
})

// Counted from 2026-06-10. The deadline day itself is still in time, and the day before it is
// overdue. For 10 August the count is 20 days of June, 31 of July and 10 of August: 61.
test.each([
  ['2026-06-10', 'vence-logo', 'o prazo para indicar acaba HOJE'],
  ['2026-06-09', 'vencida', expect.stringContaining('há 1 dia —')],
  ['2026-06-11', 'vence-logo', 'faltam 1 dia para indicar o condutor'],
  ['2026-08-10', 'em-dia', 'faltam 61 dias para indicar'],
  ['', 'sem-prazo', expect.anything()],
])('o prazo de %s', (prazoIndicacao, urgencia, texto) => {
  expect(prazoDaIndicacao({ situacao: 'a-indicar', prazoIndicacao }, '2026-06-10')).toEqual({ urgencia, texto })
  expect(prazoDaIndicacao({ situacao: 'cancelada', prazoIndicacao }, '2026-06-10').urgencia).toBe('resolvida')
})

test('recorrer não suspende o prazo de quem ainda não indicou', () => {
  const prazo = (mais: object) =>
    prazoDaIndicacao({ situacao: 'recorrida', prazoIndicacao: '2026-06-11', ...mais }, '2026-06-10')
  expect(prazo({})).toEqual({ urgencia: 'vence-logo', texto: 'Em recurso: faltam 1 dia para indicar o condutor' })
  // Either a date of indication or a written reason for not naming anyone settles the matter, and
  // the appeal stops showing a countdown.
  for (const decidida of [{ indicadaEm: '2026-06-01' }, { motivo: 'o carro era de um diretor' }])
    expect(prazo(decidida)).toEqual({ urgencia: 'resolvida', texto: 'Em recurso' })
})

test('paga antes do prazo, a multa ainda pede o condutor, e indicá-lo não a faz parecer por pagar', () => {
  const paga = lerMulta({ situacao: 'paga', prazoIndicacao: '2026-06-11' }, 'm')
  const textoEm = (dia: string, multa = paga) => prazoDaIndicacao(multa, dia).texto
  expect(textoEm('2026-06-10')).toBe('Paga: faltam 1 dia para indicar o condutor')
  // On the 12th the deadline of the 11th has passed, but a paid fine is not shown as overdue. The
  // driver can still be named.
  expect([textoEm('2026-06-12'), aindaSeIndica(paga)]).toEqual(['Paga', true])
  // indicacaoDaMulta returns the fields to change, not a whole fine, so they are laid over the old
  // one.
  const indicada = { ...paga, ...indicacaoDaMulta(paga, '2026-06-10', 'Rui') }
  expect([textoEm('2026-06-10', indicada), aindaSeIndica(indicada)]).toEqual(['Paga', false])
  // Quem a ia assumir, e afinal soube quem dirigia.
  const assumida = lerMulta({ situacao: 'nao-indicar', motivo: 'ninguém se lembra de quem foi' }, 'm')
  expect(aindaSeIndica(assumida)).toBe(true)
  expect(indicacaoDaMulta(assumida, '2026-06-10', 'Rui')).toMatchObject({ situacao: 'indicada', motivo: '' })
})

test.each([
  // Como "A empresa assume", alguém a pagaria outra vez.
  ['paga', 'nao-indicar', 'O carro era de um diretor', 'Paga'],
  // Afinal não estava cancelada, e o prazo de indicar nunca parou.
  ['cancelada', 'recorrida', '', 'Em recurso: faltam 1 dia para indicar o condutor'],
  ['cancelada', 'paga', '', 'Paga: faltam 1 dia para indicar o condutor'],
  ['a-indicar', 'nao-indicar', 'O carro era de um diretor', 'A empresa assume'],
  ['nao-indicar', 'recorrida', '', 'Em recurso'],
] as const)('de %s a %s', (era, passa, motivo, texto) => {
  // The old reason is there on purpose, since a reason ends the countdown of an appealed or paid
  // fine. Leaving 'cancelada' has to drop it for the days to count again, while leaving
  // 'nao-indicar' has to keep the decision already made.
  const antes = lerMulta({ situacao: era, motivo: 'O que se escreveu antes', prazoIndicacao: '2026-06-11' }, 'm')
  const depois = { ...antes, ...mudancaDaSituacao(antes, passa, motivo) }
  expect(prazoDaIndicacao(depois, '2026-06-10').texto).toBe(texto)
})

test('uma indicação pede o condutor e um dia que já chegou', () => {
  const pendencias = (dados: object, mudanca: object) =>
    pendenciasDaSituacaoDaMulta(lerMulta(dados, 'm'), { situacao: 'indicada', ...mudanca }, '2026-06-10')
  // With nothing filled in, both the driver and the date are pending.
  expect(pendencias({}, {})).toHaveLength(2)
  expect(pendencias({ condutor: { nome: 'Ana' } }, { indicadaEm: '2026-06-11' })).toEqual([
    'A data da indicação não pode ser depois de hoje.',
  ])
  // Today is accepted as the date of indication; one day later, as in the case above, is not.
  expect(pendencias({ condutor: { nome: 'Ana' } }, { indicadaEm: '2026-06-10' })).toEqual([])
  expect(pendencias({}, { situacao: 'cancelada', motivo: ' curto ' })).toHaveLength(1)
})
