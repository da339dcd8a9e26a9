/*
 * Checks the rules of leads on plain objects: stage changes, history, duplicates, proposals,
 * filters, agenda and figures. The day and the instant are fixed and passed in, so results do not
 * depend on the clock. The tests start from the small lead built below and override only the
 * fields that matter to the rule at hand. Many compare just ids or a few fields, so that the
 * expected text shows order and membership.
 */
import { describe, expect, test } from 'vitest'
import { registrarAtividade } from '@/cadastro/clientes/lead/registrarAtividade'
import type { EtapaDoFunil, Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { agendaDeAcoes, avisoDoConcorrente, leadsParados } from './agenda'
import { linhaDoTempoDoLead, registrarContato } from './atividades'
import { clienteDoLead, IndiceDeDuplicatas } from './duplicatas'
import { acaoSugeridaDaEtapa, moverLead } from './etapas'
import { filtrarLeads, filtrosDaUrl, ordenarLeads } from './filtros'
import {
  funilDeConversao,
  previsaoDeFechamento,
  probabilidadeDoLead,
  resultadoPorGrupo,
  resumoDoFunil,
  SEM_GRUPO,
} from './numeros'
import { ligarPropostaAoLead, passoDaProposta } from './propostaDoLead'

/**
 * A Wednesday. The day counts in the tests below start from it.
 */
const HOJE = '2027-03-10'
/**
 * Noon in São Paulo, so the instant and HOJE fall on the same day there.
 */
const AGORA = '2027-03-10T15:00:00.000Z'
/**
 * An open lead with one stage event and no document, value or next action. Overrides replace whole
 * fields, so passing eventos drops the default event.
 */
const lead = (campos: Partial<Oportunidade> = {}): Oportunidade => ({
  id: 'l1',
  nome: 'Condomínio Ipê',
  etapa: 'Lead',
  eventos: [{ etapa: 'Lead', em: '2027-03-01T12:00:00.000Z' }],
  ...campos,
})
/**
 * Ids follow the position: l0, l1, l2. Only the current stage is changed, and the events keep the
 * default one.
 */
const nasEtapas = (...etapas: EtapaDoFunil[]) => etapas.map((etapa, i) => lead({ id: `l${i}`, etapa }))
const ids = (leads: readonly { id: string }[]) => leads.map(({ id }) => id).join(' ')
/**
 * Shared by all the tests and never reset, so the ids are unique but their numbers depend on which
 * tests ran before.
 */
let proximo = 0
const novoId = () => `a${++proximo}`

describe('mudar de etapa', () => {
  test('o que já está na etapa não ganha outro evento, e perder pede o motivo', () => {
    const parado = lead()
    // Nothing comes back as a suggestion either, so repeating a move cannot overwrite what was
    // scheduled.
    expect(moverLead(parado, 'Lead', AGORA, HOJE)).toEqual({ lead: parado, sugestao: null })
    // Null means the move was refused for lack of a reason. The other tests give one, or move
    // elsewhere, and can therefore use "!".
    expect(moverLead(parado, 'Perdeu', AGORA, HOJE)).toBeNull()
  })

  test('perder fecha o lead e larga a próxima ação; reabrir conta mais uma rodada e sugere a próxima', () => {
    // The detail is left over from an earlier loss. It must go away when the new loss brings none,
    // or it would explain the wrong reason.
    const marcado = lead({ proximaAcao: { texto: 'Ligar', data: HOJE }, motivoPerdaDetalhe: 'de outra vez' })
    const perdido = moverLead(marcado, 'Perdeu', AGORA, HOJE, { motivoPerda: 'Preço', por: 'Ana' })!.lead
    expect(perdido).toMatchObject({ etapa: 'Perdeu', fechadoEm: AGORA, motivoPerda: 'Preço', proximaAcao: null })
    expect(perdido.motivoPerdaDetalhe).toBeUndefined()
    expect(perdido.eventos).toHaveLength(2)

    const reaberto = moverLead(perdido, 'Contato', AGORA, HOJE)!.lead
    // Stricter than undefined: the key itself has to be gone after reopening.
    expect(reaberto).not.toHaveProperty('fechadoEm')
    // The lead had no round counter, so losing and reopening it once gives 1.
    expect(reaberto).toMatchObject({ rodadas: 1, proximaAcao: acaoSugeridaDaEtapa('Contato', HOJE) })
    // Reopening adds to the events and erases none, which the funnel figures rely on to know the
    // stages a lead went through.
    expect(reaberto.eventos!.map(({ etapa }) => etapa)).toEqual(['Lead', 'Perdeu', 'Contato'])
  })

  // An action due today is still to be done and survives the move, while one from yesterday gives
  // way to the one suggested for the new stage. The last column is the text expected afterwards.
  test.each([
    ['de hoje fica', HOJE, 'Ligar'],
    ['de ontem dá lugar à sugerida', '2027-03-09', acaoSugeridaDaEtapa('Visita', HOJE).texto],
  ])('a próxima ação %s', (_, data, texto) => {
    const movido = moverLead(lead({ proximaAcao: { texto: 'Ligar', data } }), 'Visita', AGORA, HOJE)!
    expect(movido.lead.proximaAcao!.texto).toBe(texto)
    // The suggestion is returned in both cases, even when the lead kept its own action.
    expect(movido.sugestao).toEqual(acaoSugeridaDaEtapa('Visita', HOJE))
  })

  // From Wednesday the 10th the date lands on Monday the 15th, past the weekend of the 13th and
  // 14th.
  test('nada se marca para o fim de semana', () => expect(acaoSugeridaDaEtapa('Visita', HOJE).data).toBe('2027-03-15'))
})

describe('a história', () => {
  test('uma atividade sem texto não muda o lead', () => {
    const sem = lead()
    // The very same object comes back, not an equal copy, and a lone space counts as no text.
    expect(registrarAtividade(sem, { tipo: 'Ligação', texto: ' ' }, AGORA, novoId)).toBe(sem)
  })

  test('sem dizer o que se fez, foi o que estava marcado; o que não tem dia não fica marcado', () => {
    const marcado = lead({ proximaAcao: { texto: 'Ligar para a síndica', data: HOJE } })
    // The contact has no text of its own, so it takes that of the scheduled action. The next
    // action has a text but an empty date, so the lead ends with none scheduled.
    const feito = registrarContato(marcado, { tipo: 'Ligação' }, { texto: 'Visitar', data: '' }, AGORA, novoId)
    expect(feito.atividades).toMatchObject([{ tipo: 'Ligação', texto: 'Ligar para a síndica', em: AGORA }])
    expect(feito.proximaAcao).toBeNull()
  })

  test('vem do mais novo ao mais antigo pelo instante, e não pelo texto da data', () => {
    // In UTC, "fuso" is 11:00 on the 9th and "utc" is 02:30 on the 9th. Sorting the raw text would
    // put "utc" before "dia", while by instant the bare day, taken in local time, is the later of
    // the two.
    const linha = linhaDoTempoDoLead(
      lead({
        atividades: [
          { id: 'dia', tipo: 'Visita', texto: 'só o dia', em: '2027-03-09' },
          // 23h30 do dia 8 em São Paulo, embora o texto diga dia 9.
          { id: 'utc', tipo: 'Ligação', texto: 'em UTC', em: '2027-03-09T02:30:00.000Z' },
          { id: 'fuso', tipo: 'Ligação', texto: 'com fuso', em: '2027-03-09T08:00:00-03:00' },
          { id: 'torta', tipo: 'Ligação', texto: 'sem data', em: 'ontem' },
        ],
      }),
    )
    // The entry dated "ontem" has no readable instant and is left out. Stage entries get a
    // generated id, cut here to a plain word so that the order can be compared.
    expect(linha.map(({ id }) => id.replace(/^etapa-0-.*/, 'etapa'))).toEqual(['fuso', 'dia', 'utc', 'etapa'])
  })

  test('o motivo da perda está só na última, e só enquanto o lead está perdido', () => {
    const perdido = lead({
      etapa: 'Perdeu',
      motivoPerda: 'Preço',
      motivoPerdaDetalhe: '12 % acima',
      eventos: [
        { etapa: 'Perdeu', em: '2027-01-01' },
        { etapa: 'Contato', em: '2027-02-01' },
        { etapa: 'Perdeu', em: '2027-03-01' },
      ],
    })
    const textos = (de: Oportunidade) => linhaDoTempoDoLead(de).map(({ texto }) => texto)
    // Newest first, so the March loss carries the reason with its detail, and the January one
    // stays without text although it is also a loss.
    expect(textos(perdido)).toEqual(['Preço — 12 % acima', undefined, undefined])
    // The reason fields are still filled in, but the current stage is no longer "Perdeu", so they
    // are not shown.
    expect(textos({ ...perdido, etapa: 'Contato' })).toEqual([undefined, undefined, undefined])
  })

  test('duas atividades iguais e sem id não dividem o mesmo', () => {
    const igual = { id: '', tipo: 'Ligação', texto: 'Oi', em: AGORA } as const
    // Both have the same instant, and the one recorded later comes first. The suffix goes to the
    // second copy, so the first keeps its id when another equal one arrives.
    const [segunda, primeira] = linhaDoTempoDoLead(lead({ eventos: [], atividades: [igual, igual] }))
    expect(segunda!.id).toBe(`${primeira!.id}~2`)
  })
})

describe('quem já está no sistema', () => {
  const CNPJ = '11.222.333/0001-81'
  // No accent, a double space and a final full stop: the name has to match "Condomínio Ipê" in
  // spite of all three.
  const cliente = { id: 'c1', nome: 'Condominio  Ipê.', cnpj: CNPJ }

  // Each expected entry is the kind of record, its id and what matched. The index holds the client
  // above, with a document, and lead l2, with the same name and an empty document. A matching name
  // counts only when the two documents do not contradict each other, and a candidate is never a
  // duplicate of itself.
  test.each([
    ['o mesmo documento, com outra pontuação', { nome: 'Outro nome', cnpj: '11222333000181' }, ['cliente c1 cnpj']],
    [
      'com outro documento, só o nome de quem não tem nenhum',
      { nome: 'Condomínio Ipê', cnpj: '19131243000197' },
      ['lead l2 nome'],
    ],
    ['o mesmo nome, sem documento', { nome: 'condomínio ipê' }, ['cliente c1 nome', 'lead l2 nome']],
    ['um nome de uma letra só não diz de quem é', { nome: 'I' }, []],
    ['o próprio lead', { id: 'l2', nome: 'Condomínio Ipê' }, ['cliente c1 nome']],
  ])('%s', (_, candidato, esperado) => {
    // An empty document has to count as none at all, or l2 could not match by name in the second
    // case.
    const leads = [lead({ id: 'l2', cnpj: '' })]
    const achadas = new IndiceDeDuplicatas(leads, [cliente]).procurar(candidato)
    expect(achadas.map(({ tipo, id, motivo }) => `${tipo} ${id} ${motivo}`)).toEqual(esperado)
  })

  // Reduced to digits, both documents would read 123450135 and look equal. Letters are therefore
  // part of the comparison, while case and punctuation are not, as the second search shows.
  test('dois CNPJs com letras podem ter os mesmos números', () => {
    const comLetras = lead({ id: 'l2', cnpj: '12.ABC.345/01DE-35' })
    expect(new IndiceDeDuplicatas([comLetras], []).procurar({ nome: 'Outra', cnpj: '12.XYZ.345/01DE-35' })).toEqual([])
    expect(new IndiceDeDuplicatas([comLetras], []).procurar({ nome: 'Outra', cnpj: '12abc34501de35' })).toHaveLength(1)
  })

  test('o cliente do lead: pelo documento, pelo vínculo e, sem contradizer o documento, pelo nome', () => {
    const clientes = [cliente, { id: 'c2', nome: 'Outro' }]
    // The link says c2 but the document belongs to c1, and the document wins.
    expect(clienteDoLead(lead({ cnpj: CNPJ, clienteId: 'c2' }), clientes)?.id).toBe('c1')
    expect(clienteDoLead(lead({ clienteId: 'c2' }), clientes)?.id).toBe('c2')
    // No document and no link, so the name alone finds the client.
    expect(clienteDoLead(lead(), clientes)?.id).toBe('c1')
    // Same name as c1 but another document, so this is somebody else.
    expect(clienteDoLead(lead({ cnpj: '19131243000197' }), clientes)).toBeNull()
  })
})

describe('a proposta do lead', () => {
  // The value is in centavos: 1_234_500 has to be written as 12.345,00 in the history.
  const proposta = { id: 'p1', numero: '2027/0001', valorMensalCentavos: 1_234_500 }
  const envio = { em: AGORA, hoje: HOJE }

  test('o envio leva o lead à etapa da proposta e fica na história; repetido, não muda mais nada', () => {
    const ligado = ligarPropostaAoLead(lead(), proposta, { ...envio, por: 'Ana' }, novoId)
    expect(ligado).toMatchObject({ etapa: 'Proposta', propostaId: 'p1', proximaAcao: { texto: expect.any(String) } })
    expect(ligado.atividades).toMatchObject([{ tipo: 'Proposta', por: 'Ana' }])
    // The \s also accepts a non-breaking space between the currency sign and the amount.
    expect(ligado.atividades![0]!.texto).toMatch(/^Proposta nº 2027\/0001 enviada · R\$\s12\.345,00\/mês$/)
    // Sending the same proposal again leaves the whole lead equal, with no second activity.
    expect(ligarPropostaAoLead(ligado, proposta, { ...envio, por: 'Ana' }, novoId)).toEqual(ligado)
  })

  test('um lead em negociação não volta, e um perdido continua perdido e sem ação', () => {
    // "Negociação" comes after "Proposta", and a proposal sent late must not pull the lead back.
    expect(ligarPropostaAoLead(lead({ etapa: 'Negociação' }), proposta, envio, novoId).etapa).toBe('Negociação')
    const perdido = ligarPropostaAoLead(lead({ etapa: 'Perdeu', proximaAcao: null }), proposta, envio, novoId)
    // The proposal is still linked to the lost lead, but it neither reopens it nor schedules
    // anything.
    expect(perdido).toMatchObject({ etapa: 'Perdeu', proximaAcao: null, propostaId: 'p1' })
  })

  const aceite = { nome: 'Rui', em: AGORA, totalMensalCentavos: 1 }
  // Columns are the lead's stage, the proposal or null, the step and where it leads. An acceptance
  // counts although the status still says "Enviada", and so does a won lead without one. The id "c
  // 1" has a space to prove that it is escaped in the address.
  test.each([
    ['Lead', null, 'sem-proposta', '/app/propostas?op=l1'],
    ['Ganhou', null, 'ganho-sem-proposta', '/app/clientes'],
    ['Proposta', { status: 'Rascunho' }, 'proposta-em-andamento', '/app/propostas'],
    ['Proposta', { status: 'Enviada', aceite }, 'aceita-sem-contrato', '/app/contratos'],
    ['Ganhou', { status: 'Enviada', numero: 'rascunho' }, 'aceita-sem-contrato', '/app/contratos'],
    ['Ganhou', { status: 'Aceita', contratoGeradoId: 'c 1' }, 'contrato-criado', '/app/contratos?contrato=c%201'],
  ] as const)('em %s, com %j, o passo é %s', (etapa, campos, passo, link) => {
    // Null has to go through as null: spreading it would make a proposal with only an id.
    const { detalhe, ...dado } = passoDaProposta(lead({ etapa }), campos && { id: 'p1', ...campos })
    expect(dado).toMatchObject({ passo, link })
    expect(detalhe).not.toContain('nº rascunho')
  })
})

describe('achar e ordenar', () => {
  // Goes from the query string to the filters and then to the ids left, in the order of the input.
  // The view matters because the same address can mean different things on the board and in the
  // list.
  const filtrar = (leads: Oportunidade[], endereco: string, vista: 'quadro' | 'lista' = 'lista') =>
    ids(filtrarLeads(leads, filtrosDaUrl(new URLSearchParams(endereco), vista), HOJE))

  test('o endereço que pede os ganhos vale na lista; o quadro só tem os abertos', () => {
    const leads = nasEtapas('Lead', 'Ganhou', 'Perdeu')
    expect(filtrar(leads, 'etapa=Ganhou')).toBe('l1')
    // On the board the request for won leads is dropped, and what remains is the open lead l0
    // rather than an empty result.
    expect(filtrar(leads, 'etapa=Ganhou', 'quadro')).toBe('l0')
    expect(filtrar(leads, 'situacao=perdidas')).toBe('l2')
  })

  // Both the CNPJ and the phone contain the digits 12, yet that search finds only the name. Three
  // digits or more ignore the punctuation: "22.23" becomes 2223, which is inside 11222333000181.
  test('três algarismos procuram nos números; dois, só nas palavras', () => {
    const leads = [
      lead({ id: 'doc', cnpj: '11.222.333/0001-81' }),
      lead({ id: 'fone', contatos: [{ id: 'c', nome: 'Rui', telefone: '(21) 98123-0000' }] }),
      lead({ id: 'nome', nome: 'Edifício 12' }),
    ]
    expect(filtrar(leads, 'q=22.23')).toBe('doc')
    expect(filtrar(leads, 'q=8123-0')).toBe('fone')
    expect(filtrar(leads, 'q=12')).toBe('nome')
    expect(filtrar(leads, 'q=rui')).toBe('fone')
    // A blank search filters nothing.
    expect(filtrar(leads, 'q=%20')).toBe('doc fone nome')
  })

  // From 10 March, 8 June is 90 days away and still in, and 9 June is 91 and out. A contract that
  // has already ended stays in the window too.
  test('a ação de hoje já conta como vencida, e a janela abre 90 dias antes', () => {
    const leads = [
      lead({ id: 'hoje', proximaAcao: { texto: 'x', data: HOJE } }),
      lead({ id: 'amanha', proximaAcao: { texto: 'x', data: '2027-03-11' } }),
      lead({ id: 'em90', vencimentoContratoAtual: '2027-06-08' }),
      lead({ id: 'em91', vencimentoContratoAtual: '2027-06-09' }),
      lead({ id: 'passou', vencimentoContratoAtual: '2026-01-01' }),
    ]
    expect(filtrar(leads, 'vencida=1')).toBe('hoje')
    expect(filtrar(leads, 'janela=1')).toBe('em90 passou')
  })

  test('o dia de abertura vale nas duas pontas, e o de um lado só não filtra', () => {
    // The first lead was opened at 02:00 UTC, still 28 February in São Paulo, so it is outside a
    // range that starts on 1 March. The second falls on the last day of the range and is in.
    const leads = [lead({ id: 'a', abertoEm: '2027-03-01T02:00:00.000Z' }), lead({ id: 'b', abertoEm: '2027-03-05' })]
    expect(filtrar(leads, 'de=2027-03-01&ate=2027-03-05')).toBe('b')
    expect(filtrar(leads, 'de=2027-03-04')).toBe('a b')
  })

  // The descending order is not the ascending one reversed, since a lead without an action would
  // then come first. An action without a time goes before one at 15:00 on the same day.
  test('quem não tem ação marcada fica no fim nas duas direções', () => {
    const leads = [
      lead({ id: 'sem' }),
      lead({ id: 'tarde', proximaAcao: { texto: 'x', data: HOJE, hora: '15:00' } }),
      lead({ id: 'cedo', proximaAcao: { texto: 'x', data: HOJE } }),
    ]
    expect(ids(ordenarLeads(leads, 'proximaAcao', 'crescente', HOJE))).toBe('cedo tarde sem')
    expect(ids(ordenarLeads(leads, 'proximaAcao', 'decrescente', HOJE))).toBe('tarde cedo sem')
  })
})

describe('a agenda', () => {
  test('separa por dia, com o mais valioso antes', () => {
    const comAcao = (id: string, data: string, valorEstimadoCentavos = 0) =>
      lead({ id, valorEstimadoCentavos, proximaAcao: { texto: 'Ligar', data } })
    // Seven days ahead still belongs to the week, while the eighth shows up in none of the lists
    // checked. A closed lead is not reported as lacking an action.
    const agenda = agendaDeAcoes(
      [
        comAcao('ontem', '2027-03-09'),
        comAcao('hoje', HOJE, 1),
        comAcao('hojeMaior', HOJE, 2),
        comAcao('em7', '2027-03-17'),
        comAcao('em8', '2027-03-18'),
        lead({ id: 'nada' }),
        lead({ id: 'fechado', etapa: 'Ganhou' }),
      ],
      HOJE,
    )
    expect(agenda.vencidas).toMatchObject([{ o: { id: 'ontem' }, diasDeAtraso: 1 }])
    // Same day, so the value decides: 2 centavos go before 1.
    expect(agenda.hoje).toMatchObject([{ o: { id: 'hojeMaior' }, diasDeAtraso: 0 }, { o: { id: 'hoje' } }])
    expect(ids(agenda.semana.map(({ o }) => o))).toBe('em7')
    expect(ids(agenda.semAcao)).toBe('nada')
  })

  // Unlike the "vencida" filter, an action due today does not make a lead stalled, so "marcado" is
  // left out. From 1 February to 10 March there are 37 days.
  test('parado é o que tem ação vencida, ou muito tempo de etapa e nada marcado', () => {
    // "as const" makes the events read-only, hence the copies spread into each lead.
    const antigo = { eventos: [{ etapa: 'Contato', em: '2027-02-01' }], etapa: 'Contato' } as const
    const leads = [
      lead({ id: 'vencida', proximaAcao: { texto: 'Ligar', data: '2027-03-01' } }),
      lead({ id: 'antigo', ...antigo, eventos: [...antigo.eventos] }),
      lead({ id: 'marcado', ...antigo, eventos: [...antigo.eventos], proximaAcao: { texto: 'x', data: HOJE } }),
    ]
    expect(leadsParados(leads, HOJE).map(({ motivo }) => motivo)).toEqual([
      'Ação combinada para 01/03/2027 não registrada: Ligar',
      'Há 37 dias parada em "Contato" sem próxima ação marcada',
    ])
  })

  // The tone changes between 29 and 30 days. The contract that ends today is already treated as
  // "vencido".
  test.each([
    ['2027-03-09', 'Concorrente venceu há 1 dia', 'vencido'],
    [HOJE, 'Concorrente vence hoje', 'vencido'],
    ['2027-04-08', 'Concorrente vence em 29 dias', 'urgente'],
    ['2027-04-09', 'Concorrente vence em 30 dias', 'neutro'],
  ])('contrato do concorrente até %s: %s', (vencimentoContratoAtual, curto, tom) =>
    expect(avisoDoConcorrente({ vencimentoContratoAtual }, HOJE)).toMatchObject({ curto, tom }),
  )
})

describe('os números', () => {
  // The first valid percentage wins: the lead's own, then the configured one, then the fixed one.
  // The 400 is out of range and skipped, so "Visita" gives 35. A closed stage ignores the lead's
  // own number.
  test.each([
    ['a da própria pessoa', { etapa: 'Lead', probabilidadePct: 40 }, 40],
    ['a do ambiente', { etapa: 'Contato' }, 25],
    ['a de sempre', { etapa: 'Visita', probabilidadePct: 400 }, 35],
    ['ganho é certo', { etapa: 'Ganhou', probabilidadePct: 40 }, 100],
    ['perdido não fecha', { etapa: 'Perdeu', probabilidadePct: 40 }, 0],
  ] as const)('a chance de fechar: %s', (_, campos, pct) =>
    expect(probabilidadeDoLead(campos, { probabilidades: { Contato: 25 } })).toBe(pct),
  )

  // Both open leads are at 10 %. The first gives 10.5, rounded to 11, and the second 100, which
  // makes 111. The won lead is no longer a forecast and is left out of every total.
  test('a previsão pesa cada valor pela chance, e o que não tem data não entra em mês nenhum', () => {
    const leads = [
      lead({ valorEstimadoCentavos: 105, previsaoFechamento: '2027-04-20' }),
      lead({ valorEstimadoCentavos: 1000 }),
      lead({ valorEstimadoCentavos: 9999, etapa: 'Ganhou' }),
    ]
    expect(previsaoDeFechamento(leads, null)).toEqual({
      totalCentavos: 1105,
      ponderadoCentavos: 111,
      semDataCentavos: 1000,
      porMes: [{ mes: '2027-04', quantidade: 1, totalCentavos: 105, ponderadoCentavos: 11 }],
    })
  })

  // All three went through "Lead". One was lost from there and two went further, so 2 of 3 gives
  // 66.7. Nobody was recorded in "Visita", not even the lead that was won, and a share of nothing
  // is null rather than zero.
  test('quem se perdeu chegou à etapa, mas não avançou dela', () => {
    const caminho = (...etapas: EtapaDoFunil[]) =>
      lead({ etapa: etapas.at(-1)!, eventos: etapas.map(etapa => ({ etapa, em: AGORA })) })
    const funil = funilDeConversao([caminho('Lead', 'Perdeu'), caminho('Lead', 'Contato'), caminho('Lead', 'Ganhou')])
    expect(funil[0]).toEqual({ etapa: 'Lead', chegaram: 3, avancaram: 2, pct: 66.7 })
    expect(funil.find(({ etapa }) => etapa === 'Visita')!.pct).toBeNull()
  })

  // "Indicação" leads with 500 centavos won. The other two tie with nothing won and one open lead
  // each, so the name decides. The blank origin counts as not informed.
  test('os grupos que mais venderam vêm antes, e quem não diz de onde veio fica num só', () => {
    const leads = [
      lead({ origem: 'Site' }),
      lead({ origem: ' ' }),
      lead({ origem: 'Indicação', etapa: 'Ganhou', valorEstimadoCentavos: 500 }),
      lead({ origem: 'Indicação', etapa: 'Perdeu' }),
    ]
    expect(resultadoPorGrupo(leads, 'origem')).toMatchObject([
      { grupo: 'Indicação', ganhas: 1, perdidas: 1, ganhoCentavos: 500, conversaoPct: 50 },
      { grupo: SEM_GRUPO, conversaoPct: null },
      { grupo: 'Site', abertas: 1 },
    ])
  })

  test('o resumo do funil', () => {
    const ganho = lead({
      etapa: 'Ganhou',
      valorEstimadoCentavos: 300,
      eventos: [
        { etapa: 'Lead', em: '2027-03-01' },
        { etapa: 'Ganhou', em: '2027-03-11' },
      ],
    })
    // Three won out of four closed gives 75. The lost lead has no reason recorded and is counted
    // under the legacy label.
    const resumo = resumoDoFunil([ganho, ganho, ganho, lead({ etapa: 'Perdeu' })], HOJE)
    expect(resumo).toMatchObject({
      ganhas: 3,
      conversaoPct: 75,
      ticketMedioCentavos: 300,
      cicloMedioDias: 10,
      motivosPerda: [{ motivo: 'Sem motivo (legado)', quantidade: 1 }],
    })
    // With nothing closed there is no rate and no cycle to show, which is not the same as zero.
    expect(resumoDoFunil([lead()], HOJE)).toMatchObject({ conversaoPct: null, cicloMedioDias: null })
  })
})
