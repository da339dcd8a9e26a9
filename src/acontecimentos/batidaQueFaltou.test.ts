/*
 * Checks that closing the payroll stops to ask about punches an employee says are missing, whether
 * said in a portal request or in the answer to the timesheet. Each test opens its own house, fills
 * a month of punches with chosen gaps, records what the person said, and then tries to close. The
 * refusal carries a list of reservations, and the tests read their keys and texts to see who is
 * asked about and for which days. Correcting the punches is what makes the question go away, not
 * answering the request.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { comDerivados } from '@/assinaturas/servidor/naMesa'
import type { Envelope, RespostaDoSignatario } from '@/assinaturas/tipos'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { RessalvaDaFolha } from '@/folha/folhaFechada'
import { montadorDoEspelho } from '@/ponto/espelho/linhasDoEspelho'
import { lerRegistrosDoPonto } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import { normalizarConfigDosPedidos } from '@/portal/pedidos/configuracao'
import { criarPedido, gravarPedido } from '@/portal/pedidos/servidor/naMesa'
import type { EstadoDoPedidoDoPortal } from '@/portal/pedidos/tipos'
import { abrirCasa, anaNaPortaria } from './paraTestes'

const SEM_BATIDAS = '2026-11-18'
const SEM_SAIDA = '2026-11-25'
const COMPLETO = '2026-11-10'

/**
 * Creates the request directly in the database, from the stored record of the person, who must
 * already exist. Only 'resolvido' makes it no longer open, so a 'devolvido' request is still
 * stored as open.
 */
const pedirBatida =
  ({ banco, raiz }: Awaited<ReturnType<typeof abrirCasa>>) =>
  (quem: string, dia: string, estado: EstadoDoPedidoDoPortal = 'enviado') =>
    banco.transacao(async t =>
      criarPedido(
        t,
        {
          ...{ ambiente: AMBIENTE_DE_TESTE, tipo: 'ponto_esquecido', anexos: [], quem: { lado: 'pessoa' } },
          ficha: (await t.ler<Funcionario>(`${raiz}/funcionarios/${quem}`))!,
          dados: { dia, horarios: '06:00' },
          config: normalizarConfigDosPedidos(null),
        },
        { estado, aberto: estado !== 'resolvido' },
      ),
    )

test('a quem pediu pelo portal a batida que faltou, e a quem a disse no balcão, a folha paga o mesmo', async () => {
  const casa = await abrirCasa('2026-10-01')
  const { banco, raiz, gravar, em } = casa
  const pedir = pedirBatida(casa)
  const { empresaId } = await anaNaPortaria(casa, '2026-10-01')
  // The id is dropped so that the rest can be written again under another person's path.
  const { id: _, ...ana } = (await banco.ler<Funcionario>(`${raiz}/funcionarios/ana`))!
  await gravar('funcionarios/bia', { ...ana, nome: 'Bia Reis', cpf: '111.444.777-35' })
  await gravar('escalas/bia', { ...(await banco.ler(`${raiz}/escalas/ana`)), funcionarioId: 'bia' })
  // A date without a time is read as UTC, so the weekday must be UTC too. Sunday is 0 and Saturday
  // 6, and both give 0 with % 6, which drops them.
  const dias = datasDoPeriodo('2026-11-01', '2026-11-30').filter(dia => new Date(dia).getUTCDay() % 6)
  for (const quem of ['ana', 'bia']) {
    await casa.baterPonto(
      quem,
      dias.filter(dia => dia !== SEM_BATIDAS && dia !== SEM_SAIDA),
    )
    // An entry with no exit: this day has a punch and is still incomplete.
    await casa.baterPonto(quem, [SEM_SAIDA], 'E08:00')
  }

  em('2026-11-26')
  await casa.baterPonto('bia', [SEM_BATIDAS, SEM_SAIDA])
  // Bia's gaps are filled at the counter, while Ana only asks. Her third request is for a day
  // already complete, and the expected text names just 18/11 and 25/11.
  const pedidos = [await pedir('ana', SEM_BATIDAS), await pedir('ana', SEM_SAIDA), await pedir('ana', COMPLETO)]

  em('2026-12-02')
  const fechar = () => casa.fecharFolha('2026-11', empresaId, '2026-12-04')
  // The number at the end of the key counts people, not days: Ana has two days pending and the key
  // still ends in 1.
  const pergunta = (chave: string) => ({
    details: {
      ressalvas: expect.arrayContaining([
        expect.objectContaining({ chave, texto: expect.stringContaining(`${ana.nome} (18/11, 25/11)`) }),
      ]),
    },
  })
  await expect(fechar()).rejects.toMatchObject(pergunta('batida-pedida:1'))
  // O RH responde que as lançou, e só depois alguém as lança.
  await banco.transacao(async t => {
    // Only the state of the requests changes here; the punches are still missing. The next closing
    // must refuse again, under the key for answered requests.
    for (const pedido of pedidos) gravarPedido(t, AMBIENTE_DE_TESTE, { ...pedido, estado: 'resolvido', aberto: false })
  })
  await expect(fechar()).rejects.toMatchObject(pergunta('batida-respondida:1'))
  await casa.baterPonto('ana', [SEM_BATIDAS, SEM_SAIDA])
  const liquidos = (await casa.folha('2026-11', empresaId)).pessoas.map(({ r }) => r.liquido)
  // Comparing both with the first also fixes the length: exactly two people, with the same net
  // pay.
  expect(liquidos).toEqual([liquidos[0], liquidos[0]])
  await expect(fechar()).resolves.toBeTruthy()
})

/**
 * Builds a signing envelope with a single signer. Without an answer the signer is left pending,
 * with neither answer nor time. The origin keeps the person and the snapshot of the timesheet
 * being answered.
 */
function assinado(doEspelho: { funcionarioId: string; retrato: string }, resposta?: RespostaDoSignatario) {
  const em = agoraEmISO()
  const ele = { papel: 'assinar', ...(resposta && { resposta, respondeuEm: em }) }
  const origem = { ...doEspelho, tipo: 'espelho-ponto', competencia: '2026-11' }
  return comDerivados({ modo: 'espelho', criadoEm: em, origem, signatarios: [ele] } as Envelope, em)
}

test('a quem o diz na resposta ao espelho, no portal ou ao assinar, a folha pergunta o mesmo até alguém corrigir o ponto', async () => {
  const casa = await abrirCasa('2026-10-01', 'RH', undefined, onTestFinished)
  const { banco, raiz, gravar, ler, em } = casa
  const { empresaId } = await anaNaPortaria(casa, '2026-10-01')
  const { id: _, ...ana } = (await banco.ler<Funcionario>(`${raiz}/funcionarios/ana`))!
  const escala = (await banco.ler(`${raiz}/escalas/ana`))!
  const dias = datasDoPeriodo('2026-11-01', '2026-11-30').filter(dia => new Date(dia).getUTCDay() % 6)
  for (const [quem, nome] of Object.entries({ ana: 'Ana', bia: 'Bia', caio: 'Caio' })) {
    await gravar(`funcionarios/${quem}`, { ...ana, nome })
    await gravar(`escalas/${quem}`, { ...escala, funcionarioId: quem })
    await casa.baterPonto(
      quem,
      dias.filter(dia => dia !== SEM_BATIDAS),
    )
  }

  em('2026-12-01')
  const mes = '2026-11'
  const postos = await ler<Posto>('postos')
  // The snapshots come from the real timesheet builder, fed with the punches as they stand now, so
  // each answer is tied to the timesheet that still lacks 18/11.
  const { linhaDe } = montadorDoEspelho({
    ...{ mes, postos, agora: new Date(), calendarios: calendariosDosPostos(postos, null), clientes: [] },
    ...{ escalas: await ler<Lotacao>('escalas'), empresas: await ler<Empresa>('empresas') },
  })
  const periodo = { de: `${mes}-01`, ate: `${mes}-30` }
  for (const ficha of await ler<Funcionario>('funcionarios')) {
    const registros = await lerRegistrosDoPonto(banco, AMBIENTE_DE_TESTE, periodo, ficha.id)
    const { retrato } = linhaDe(ficha, registros).pessoaDoEspelho
    const doEspelho = { funcionarioId: ficha.id, retrato }
    // Three answers by two routes: Bia disagrees in a signing envelope, while Ana objects and Caio
    // agrees on the portal document. Caio has the same gap but is never expected in the question.
    if (ficha.id === 'bia') await gravar('assinaturas/bia', assinado(doEspelho, 'nao-concordo'))
    else
      await gravar(`documentos_publicados/${ficha.id}`, {
        ...{ ...doEspelho, tipo: 'espelho', referencia: mes, publicadoEm: agoraEmISO() },
        ciencia: { resposta: ficha.id === 'ana' ? 'ressalva' : 'concordo', em: agoraEmISO() },
      })
  }

  em('2026-12-02')
  // Gives null when the closing goes through and the names when it stops over contested
  // timesheets. A refusal for other reasons gives undefined, which the toBeNull at the end would
  // not accept.
  const deQuemPergunta = () =>
    casa.fecharFolha(mes, empresaId, '2026-12-04').then(
      () => null,
      erro =>
        (erro.details.ressalvas as RessalvaDaFolha[])
          .find(({ chave }) => chave.startsWith('espelho-contestado:'))
          ?.texto.match(/Ana|Bia|Caio/g),
    )
  expect(await deQuemPergunta()).toEqual(['Ana', 'Bia'])

  // Mandar outra vez o mesmo espelho não lhes responde: só a própria pessoa desdiz o que disse.
  const daBia = (await banco.ler<Envelope & { origem: { funcionarioId: string; retrato: string } }>(
    `${raiz}/assinaturas/bia`,
  ))!
  await banco.mesclar(`${raiz}/assinaturas/bia`, { situacao: 'cancelado', canceladoEm: agoraEmISO() })
  // A new envelope with the same snapshot and no answer yet, after the one she refused was
  // cancelled.
  await gravar('assinaturas/outro', assinado(daBia.origem))
  const { id: __, ...daAna } = (await banco.ler(`${raiz}/documentos_publicados/ana`))!
  // Republishing is played by hand: the old answer moves to the earlier answers and the published
  // document goes back to having none.
  await gravar('portal_respostas_anteriores/ana', { ...daAna, motivo: 'republicado' })
  await gravar('documentos_publicados/ana', { ...daAna, ciencia: null })
  expect(await deQuemPergunta()).toEqual(['Ana', 'Bia'])
  em('2026-12-02', '15:00')
  await gravar('assinaturas/outro', assinado(daBia.origem, 'concordo'))
  expect(await deQuemPergunta()).toEqual(['Ana'])
  // Her agreement is removed so that her first refusal counts again. Otherwise the correction of
  // Bia's punches below would have nothing to clear.
  await banco.apagar(`${raiz}/assinaturas/outro`)

  // Each correction clears only its own person: Ana first, then Bia, and only then does the month
  // close.
  await casa.baterPonto('ana', [SEM_BATIDAS])
  expect(await deQuemPergunta()).toEqual(['Bia'])
  await casa.baterPonto('bia', [SEM_BATIDAS])
  expect(await deQuemPergunta()).toBeNull()
})

test('só se pergunta pelo pedido que ainda muda o que se paga: a saída da noite, pedida no dia seguinte, e a dobra na folga', async () => {
  const casa = await abrirCasa('2026-10-01', undefined, undefined, onTestFinished)
  const { banco, raiz, gravar, em } = casa
  const pedir = pedirBatida(casa)
  const { empresaId } = await anaNaPortaria(casa, '2026-10-01')
  const { id: _, ...ana } = (await banco.ler<Funcionario>(`${raiz}/funcionarios/ana`))!
  const escala = (await banco.ler(`${raiz}/escalas/ana`))!
  const noite = { horaEntrada: '22:00', horaSaida: '06:00', intervaloMin: 0 }
  const dias = datasDoPeriodo('2026-11-01', '2026-11-30').filter(dia => new Date(dia).getUTCDay() % 6)
  await gravar('funcionarios/noe', { ...ana, nome: 'Noé Reis', cpf: '111.444.777-35' })
  await gravar('escalas/noe', { ...escala, ...noite, funcionarioId: 'noe' })
  await casa.baterPonto('ana', dias)
  for (const dia of dias) {
    await casa.baterPonto('noe', [dia], 'E22:00')
    // The exit belongs to the next calendar day. Skipping it for the shift that starts on the 10th
    // leaves the gap at 06:00 on the 11th, which is the day Noé asks for.
    if (dia !== '2026-11-10') await casa.baterPonto('noe', [somarDias(dia, 1)], 'S06:00')
  }

  em('2026-12-02')
  await pedir('noe', '2026-11-11')
  await pedir('ana', '2026-11-21')
  // Of Ana's three requests, only the 21st, a Saturday without punches, should be asked about. The
  // 22nd was sent back and the 12th is already complete.
  await pedir('ana', '2026-11-22', 'devolvido')
  await pedir('ana', '2026-11-12')
  // The two lookaheads accept the names in either order. The bracket after Ana must hold 21/11
  // alone, so an extra day would fail the match.
  await expect(casa.fecharFolha('2026-11', empresaId, '2026-12-04')).rejects.toMatchObject({
    details: {
      ressalvas: expect.arrayContaining([
        expect.objectContaining({
          chave: 'batida-pedida:2',
          texto: expect.stringMatching(/: (?=.*Noé Reis \(11\/11\))(?=.*Ana[^(]* \(21\/11\))/),
        }),
      ]),
    },
  })
})

test('o dia que o fechamento antecipado deixou para o mês seguinte também se pergunta nele, ainda que o pedido seja do mês de antes', async () => {
  const casa = await abrirCasa('2026-10-01', 'Admin', undefined, onTestFinished)
  const { empresaId } = await anaNaPortaria(casa, '2026-10-01')
  const uteis = (de: string, ate: string) => datasDoPeriodo(de, ate).filter(dia => new Date(dia).getUTCDay() % 6)
  await casa.baterPonto('ana', uteis('2026-11-01', '2026-11-25'))
  casa.em('2026-11-25', '20:00')
  // November closes on the evening of the 25th, so the 26th onwards is still to come when its
  // payroll is fixed.
  await casa.fecharFolha('2026-11', empresaId, '2026-11-30', [], 'Recesso de fim de ano')
  const depois = uteis('2026-11-26', '2026-12-31')
  await casa.baterPonto(
    'ana',
    depois.filter(dia => dia !== '2026-11-27'),
  )
  casa.em('2026-11-28')
  // Marked as answered although the 27th, a Friday, was left without punches.
  await pedirBatida(casa)('ana', '2026-11-27', 'resolvido')
  casa.em('2027-01-02')
  // December's closing has to look back past the first of its own month to find 27/11.
  await expect(casa.fecharFolha('2026-12', empresaId, '2027-01-05')).rejects.toMatchObject({
    details: {
      ressalvas: expect.arrayContaining([
        expect.objectContaining({ chave: 'batida-respondida:1', texto: expect.stringContaining('(27/11)') }),
      ]),
    },
  })
})
