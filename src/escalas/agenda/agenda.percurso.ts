/*
 * Drives the schedule through a real browser against the project's own server, in five independent
 * journeys. Each one seeds or alters records directly in the database, opens pages as a given role
 * and checks both what the screen says and what was stored. They cover publishing, absences and
 * cover, limits by company and by post, undoing, and recovery from a lost server. Most of them
 * share a small post with two guards whose alternating days make every expected count predictable.
 */
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { assentar } from '@ferramentas/percursos/assentar'
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { colecaoPorCaminho, consulta, lerConsulta } from '@nuvem/cliente/banco'
import type { DoCliente, DoServidor } from '@nuvem/comum/protocolo'
import { expect, type Page } from '@playwright/test'
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Cliente } from '@/cadastro/tipos'
import { compararTexto } from '@/data/texto/basico'
import type { Ponto } from '@/ponto/tipos'
import { postoComCliente } from '../jornada/postoComCliente'
import { papelDoBotao } from '../relatorios/paraPercursos'
import type { Lotacao, Turno } from '../tipos'

// The fixed clock, late on the last day of the year, puts the tested week across a change of year.
percurso.use({ agora: '2026-12-31 23:30' })

const POSTO = 'Guarita do Cais'
/**
 * The base days are one day apart, so the 12x36 pattern alternates them. In the week of 28/12 to
 * 03/01 Odete works on 28, 30, 01 and 03, and Ulisses on 29, 31 and 02: 7 shifts, one per day.
 */
const DUPLA = [
  { id: 'odete', nome: 'Odete Quaresma', diaBase: '2026-12-28' },
  { id: 'ulisses', nome: 'Ulisses Bandeira', diaBase: '2026-12-29' },
]
const MOTIVO = 'Ninguém mais disponível para o plantão'

/**
 * Creates the post, its two guards and their postings. It must run before the page is opened on
 * this post.
 */
async function abrirOCais(banco: ServidorProprio['meios']['banco']) {
  // Two guards on 12x36 fill one place per day, which is why the texts below speak of 1 vacancy
  // and not 2.
  const previstos = [{ funcao: 'Vigilante', quantidade: 2, escala: '12x36', horaInicio: '07:00', horaFim: '19:00' }]
  await banco.gravar(`${RAIZ}/postos/cais`, {
    nome: POSTO,
    clienteId: 'cliente-03',
    regimeEscala: 'escala',
    previstos,
  })
  for (const { id, nome, diaBase } of DUPLA) {
    await banco.gravar(`${RAIZ}/funcionarios/${id}`, {
      nome,
      cargo: 'Vigilante',
      status: 'Ativo',
      empresaId: VIGILANCIA,
    })
    await banco.gravar(`${RAIZ}/escalas/${id}`, {
      funcionarioId: id,
      funcionarioNome: nome,
      postoId: 'cais',
      status: 'Ativo',
      tipoJornada: '12x36',
      diaBase,
      horaEntrada: '07:00',
      horaSaida: '19:00',
    })
  }
}

percurso(
  'publica a semana, lança uma falta e a cobre com quem passa do limite, por emergência',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    await abrirOCais(banco)
    const pagina = await abrir('operacoes', '/app/agenda-escala?posto=cais')
    // Exact names are needed because "Publicar" is also the start of "Publicar o período".
    const botao = (name: string | RegExp) => pagina.getByRole('button', { name, exact: true })
    await botao('Publicar o período').click()
    await botao('Publicar').click()
    await expect(pagina.getByText('7 turno(s) publicados — a equipe já vê e confirma no aplicativo.')).toBeVisible()
    // With nothing left to publish no question appears, so this single click must lead straight to
    // the message.
    await botao('Publicar o período').click()
    await expect(pagina.getByText('Nada novo para publicar.')).toBeVisible()

    // 30/12 is one of Odete's days, so the absence is hers and Ulisses is resting.
    await botao(`${POSTO}, 30/12: Tudo coberto`).click()
    await expect(botao('Lançar falta')).toHaveAccessibleDescription('Odete Quaresma')
    await botao('Lançar falta').click()
    const falta = pagina.getByRole('region', { name: 'Falta de Odete Quaresma' })
    await escolher(pagina, 'Motivo', 'Falta sem justificativa')
    await falta.getByRole('button', { name: 'Lançar a falta' }).click()
    await expect(pagina.getByText('Vigilante: 0 para 1 vaga · falta 1')).toBeVisible()

    const colega = pagina.getByRole('region', { name: 'Sugeridos' }).getByRole('button').first()
    // Ulisses works on 29 and 31, hence free on 30. He must come first among the suggestions
    // although he needs a release.
    await expect(colega).toContainText(/Ulisses Bandeira.*de folga neste posto.*exige liberação/)
    await colega.click()
    // His three 12-hour shifts span 36 h that week; a fourth makes 48 h, over the 42 h limit.
    await expect(pagina.getByText(/Ulisses passa de 42 h na semana de 28\/12 a 03\/01/)).toBeVisible()
    // The normal button must stay blocked until the emergency release is switched on with a
    // reason.
    await expect(botao('Escalar')).toBeDisabled()
    await botao('Escalar por emergência').click()
    await pagina.getByLabel('Motivo da emergência').fill(MOTIVO)
    await botao('Ligar a liberação').click()
    await botao('Escalar').click()
    await expect(pagina.getByText('Vigilante: 1 para 1 vaga')).toBeVisible()
    await expect(pagina.getByRole('listitem', { name: 'Ulisses Bandeira' })).toContainText('cobertura · só hoje')
    // Polls the database, since the screen may show the cover before the write is readable. The
    // document id joins post, date and person.
    await expect
      .poll(() => banco.ler<Turno>(`${RAIZ}/turnos/cais_2026-12-30_ulisses`))
      .toMatchObject({
        origem: 'avulso',
        horario: '07:00–19:00',
        cobre: { funcionarioId: 'odete', motivo: 'falta' },
      })

    // Mandar mais um para o mesmo lugar pergunta-se antes.
    const coberta = pagina.getByRole('listitem', { name: 'Odete Quaresma' })
    await expect(coberta).toContainText('Coberto por Ulisses')
    // Once covered, the direct button disappears and a second cover is reachable just through the
    // actions menu.
    await expect(coberta.getByRole('button', { name: 'Cobrir' })).toBeHidden()
    await botao('Ações de Odete Quaresma').click()
    await pagina.getByRole('menuitem', { name: 'Cobrir' }).click()
    await colega.click()
    await botao('Escalar').click()
    const pergunta = pagina.getByRole('dialog', { name: 'Este lugar já está coberto' })
    await expect(pergunta).toContainText('Já se escalou Ulisses Bandeira em 30/12/2026')
    // Cancels the question and then the form, so there is still a single cover when the reports
    // are read.
    await pergunta.getByRole('button', { name: 'Cancelar' }).click()
    await botao('Cancelar').click()

    // A second session, from human resources, approves the absence while the first page stays
    // open.
    const rh = await abrir('rh', '/app/ocorrencias')
    const ausencia = rh.getByRole('row', { name: /Odete Quaresma/ })
    await ausencia.getByRole('link', { name: 'Decidir' }).click()
    const odete = rh.getByRole('listitem', { name: 'Odete Quaresma' })
    await expect(odete).toContainText('Falta lançada · aguardando aprovação')
    await odete.getByRole('button', { name: 'Ações de Odete Quaresma' }).click()
    await rh.getByRole('menuitem', { name: 'Aprovar a falta' }).click()
    // The first page was neither reloaded nor navigated, so the approval has to reach it through
    // live updates.
    await expect(pagina.getByRole('listitem', { name: 'Odete Quaresma' })).toContainText('Falta lançada pela central')

    await navegar(pagina, '/app/relatorios-escala')
    const cliente = await banco.ler<Cliente>(`${RAIZ}/clientes/cliente-03`)
    // The choice is labelled with post and client together, so the client's name is read from the
    // database instead of being written here.
    await escolher(pagina, 'Posto', postoComCliente(POSTO, cliente!.nome))
    for (const [relatorio, texto] of [
      ['Cobertura por posto', POSTO],
      ['Quem mais cobre', 'Ulisses Bandeira'],
      ['Liberações', MOTIVO],
    ] as const) {
      await pagina.getByRole('radio', { name: relatorio }).click()
      await expect(pagina.getByRole('table').first()).toContainText(texto)
      // The printed sheet must carry the same text as the table on screen.
      await expect((await papelDoBotao(botao('Imprimir'))).locator('body')).toContainText(texto)
    }
  },
)

percurso(
  'quem só cuida de uma empresa não recebe lotação, turno nem extra da gente de outra',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    // Limits the group to one company before anyone signs in, so the first read already falls
    // under the restriction.
    await banco.atualizar(`${RAIZ}/grupos/grupo-operacoes`, { 'permissoes.empresasPermitidas': [SERVICOS] })
    // Reads straight from the server's database, outside the user's permissions, to find out what
    // exists for the other company.
    const daVigilancia = async <T>(colecao: string) =>
      (await banco.buscar(`${RAIZ}/${colecao}`, { filtros: [['empresaDaPessoa', '==', VIGILANCIA]] })) as (T & {
        id: string
      })[]
    const vigilante = (await daVigilancia<Lotacao>('escalas')).find(({ status }) => status === 'Ativo')!
    const { funcionarioId, postoId } = vigilante
    // Adds an extra for a guard of the other company, so its absence on the screen side has
    // something real to prove.
    await banco.gravar(`${RAIZ}/extras/de-outra`, { funcionarioId, postoId, data: '2026-12-30', status: 'a_pagar' })

    const pagina = await abrir('operacoes', '/app/agenda-escala?ver=pessoa')
    const recebido: string[] = []
    pagina.on('websocket', canal => canal.on('framereceived', ({ payload }) => recebido.push(String(payload))))
    // O canal de quem entrou já estava aberto.
    await pagina.reload()
    // Visits the screens for extras, postings and shifts, so their reads pass through the recorded
    // channel.
    for (const tela of ['extras-a-pagar', 'escalas', 'agenda-escala?ver=pessoa']) {
      await navegar(pagina, `/app/${tela}`)
      await assentar(pagina)
    }
    await expect(pagina.getByRole('region', { name: 'Pessoas' }).getByRole('button').first()).toBeVisible()
    // One frame may carry many documents. Splitting at the start of each one lets a frame with
    // both companies be counted document by document.
    const registrosDe = (empresa: string) =>
      recebido.flatMap(quadro => quadro.split('{"id":')).filter(doc => doc.includes(`"empresaDaPessoa":"${empresa}"`))
    // Proves that the capture works at all; without it, the empty list expected next would also
    // pass if nothing had been recorded.
    expect(registrosDe(SERVICOS).length).toBeGreaterThan(0)
    // Up to three documents are compared, which keeps a failure message short while any single
    // leak still fails.
    expect(registrosDe(VIGILANCIA).slice(0, 3)).toEqual([])

    const nuvem = await nuvemDe('operacoes')
    for (const colecao of ['escalas', 'turnos', 'extras']) {
      // The server must also refuse a query for the whole collection made outside the screens.
      // Checking first that records exist keeps the refusal from being about an empty collection.
      expect((await daVigilancia(colecao)).length).toBeGreaterThan(0)
      const inteira = consulta(colecaoPorCaminho(nuvem.banco, `${RAIZ}/${colecao}`))
      await expect(lerConsulta(inteira)).rejects.toMatchObject({ code: 'permission-denied' })
    }
  },
)

/** A rede cai e volta; depois cai o servidor, que ao reabrir responde mas leva um tempo até conseguir ler. */
async function perderOServidor(pagina: Page, servidor: ServidorProprio): Promise<void> {
  const aviso = (texto: string) => pagina.getByRole('status').filter({ hasText: texto })
  await pagina.context().setOffline(true)
  await aviso('Sem conexão').waitFor()
  // Read by the socket handler on every message, so changing it later lets reads through without a
  // new connection.
  let semLer = true
  // Routing applies to sockets opened after this call. It is set while offline, so the
  // reconnection is the one that goes through it.
  await pagina.routeWebSocket(/canal/, canal => {
    const real = canal.connectToServer()
    canal.onMessage(texto => {
      // The request number n is echoed in the error, so the client can tie the failure to the
      // listen request it sent.
      const { t, n }: DoCliente & { n?: number } = JSON.parse(String(texto))
      const falha: DoServidor = { t: 'erro', n: n ?? 0, erro: { code: 'internal', message: 'O disco não responde.' } }
      // Just the listen requests fail while the flag is up; other messages go on to the real
      // server, which makes it look reachable yet unable to read.
      if (semLer && t === 'ouvir') canal.send(JSON.stringify(falha))
      else real.send(texto)
    })
  })
  // The server restarts before the network returns, so the page finds it up but failing. The
  // notice must appear first and then go away once reads work.
  await servidor.matarEReabrir()
  await pagina.context().setOffline(false)
  await aviso('O servidor está com dificuldade').waitFor()
  semLer = false
  await aviso('O servidor está com dificuldade').waitFor({ state: 'hidden' })
}

percurso(
  'dá folga num dia publicado, cobre três dias com um freelancer, e desfaz o que tirou',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    await abrirOCais(banco)
    await banco.gravar(`${RAIZ}/funcionarios/zoe`, {
      nome: 'Zoé Diarista',
      cargo: 'Vigilante',
      status: 'Ativo',
      vinculo: 'Freelancer',
    })
    // Stored directly as already published, because giving a day off must remove an existing shift
    // and not merely a planned one.
    const turno = {
      postoId: 'cais',
      data: '2027-01-03',
      funcionarioId: 'odete',
      horario: '07:00–19:00',
      estado: 'publicado',
    }
    await banco.gravar(`${RAIZ}/turnos/cais_2027-01-03_odete`, turno)
    // Counts the stored shifts of this post whoever they belong to, so 0 means none is left.
    const turnosDoCais = () => banco.contar(`${RAIZ}/turnos`, { filtros: [['postoId', '==', 'cais']] })

    const pagina = await abrir('operacoes', '/app/agenda-escala?dia=cais|2027-01-03')
    const botao = (name: string) => pagina.getByRole('button', { name, exact: true })
    async function agir(nome: string, acao: string) {
      await botao(`Ações de ${nome}`).click()
      await pagina.getByRole('menuitem', { name: acao }).click()
    }
    await agir('Odete Quaresma', 'Dar folga neste dia')
    await expect(pagina.getByText('Vigilante: 0 para 1 vaga · falta 1')).toBeVisible()
    // The single seeded shift must be deleted from the database, not just hidden on the screen.
    await expect.poll(turnosDoCais).toBe(0)
    await botao('Desfazer a folga').click()
    // A second kind of removal: this one ends the posting, and undoing it must bring back the same
    // work pattern.
    await agir('Odete Quaresma', 'Tirar do posto')
    await botao('Tirar do posto').click()
    await botao('Desfazer').click()
    await expect(pagina.getByText(`Odete Quaresma voltou para ${POSTO}, com a mesma jornada.`)).toBeVisible()

    await navegar(pagina, '/app/agenda-escala?dia=cais|2026-12-31')
    await botao('Escalar só neste dia').click()
    const ate = pagina.getByLabel('Repetir até')
    // From 31/12 to 02/01, both included, there are 3 days, the number the confirm button shows
    // later.
    await ate.fill('02/01/2027')
    // Permissions shrink while the form is open. The other posts must vanish, leaving one cell for
    // 31/12.
    await banco.atualizar(`${RAIZ}/grupos/grupo-operacoes`, { 'permissoes.postosPermitidos': ['cais'] })
    await expect(pagina.locator('[aria-label*=", 31/12: "]')).toHaveCount(1)
    // Os outros postos saem logo; o que falta ler dos que ficam ainda vem a caminho.
    await assentar(pagina)
    await perderOServidor(pagina, servidor)
    // The typed date must survive both the permission change and the lost server, so the form
    // cannot have been mounted again.
    await expect(ate).toHaveValue('02/01/2027')
    await pagina.getByText('Escolher entre toda a equipe').click()
    await pagina.getByPlaceholder('Buscar por nome, cargo ou posto').fill('Zoé Diarista')
    await pagina.getByRole('button', { name: 'Zoé Diarista FREELA' }).last().click()
    await botao('Escalar 3 dias').click()
    await botao('Marcar presente').click()
    await expect(pagina.getByRole('listitem', { name: 'Zoé Diarista' })).toContainText('Presente')
    await agir('Zoé Diarista', 'Tirar deste dia')
    await botao('Tirar da escala').click()
    // Removing Zoé from the schedule takes away all three repeated shifts, and the undo must
    // return the three together.
    await expect.poll(turnosDoCais).toBe(0)
    await botao('Desfazer').click()
    await expect(pagina.getByText('Os 3 turnos voltaram para a escala.')).toBeVisible()
  },
)

// Access is limited to the origin post, so the destination is out of reach, yet the transfer still
// has to be shown there.
percurso('quem só cuida da origem vê a pessoa remanejada, e não a publica ali', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  await abrirOCais(banco)
  await banco.atualizar(`${RAIZ}/grupos/grupo-operacoes`, { 'permissoes.postosPermitidos': ['cais'] })
  const dia = '2027-01-03'
  await banco.gravar(`${RAIZ}/escalas_remanejos/fora`, {
    funcionarioId: 'odete',
    dePostoId: 'cais',
    paraPostoId: 'posto-01',
    deISO: dia,
    ateISO: dia,
    dias: [dia],
    estado: 'valendo',
    horario: '07:00–19:00',
    lancadoPor: { nome: 'RH' },
  })
  const pagina = await abrir('operacoes', `/app/agenda-escala?dia=cais|${dia}`)
  await expect(pagina.getByRole('listitem', { name: 'Odete Quaresma' })).toContainText('Em remanejo para outro posto')
  // 03/01 is one of Odete's four days. Her transfer takes 1 of the 7 weekly shifts away, leaving 6
  // to publish and 1 vacancy.
  await expect(pagina.getByText('1 vaga a cobrir · 6 turnos a publicar')).toBeVisible()
})

percurso(
  'de quem não apareceu, da tela inicial a mandar outra pessoa são cinco cliques',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const entradas = await banco.buscar<Ponto>(`${RAIZ}/pontos`, {
      filtros: [
        ['postoId', '==', 'posto-09'],
        ['tipo', '==', 'Entrada'],
        ['data', '>=', '2026-12-31T21:00:00.000Z'],
      ],
    })
    // Takes the last person by name. Appearing first in the dialog then cannot come from
    // alphabetical order, only from the missing clock-in.
    const { id, funcionarioNome } = entradas.sort((a, b) => compararTexto(a.funcionarioNome, b.funcionarioNome)).at(-1)!
    // Deleted before the page opens, so the person is already missing when the home screen loads.
    await banco.apagar(`${RAIZ}/pontos/${id}`)

    const pagina = await abrir('operacoes', '/app/dashboard')
    const botao = (name: string) => pagina.getByRole('button', { name, exact: true })
    // Requiring a space in the name selects the list items named after people with first and last
    // names.
    const pessoas = pagina.getByRole('dialog').getByRole('listitem', { name: / / })
    // The five clicks counted are this link, the button to record the absence, its confirmation,
    // the suggested person and the final assignment.
    await pagina.getByRole('link', { name: 'Estacionamento' }).click()
    await expect(pessoas.first()).toContainText(new RegExp(`^${funcionarioNome}.*Sem batida`))
    await pessoas.first().getByRole('button', { name: 'Lançar falta' }).click()
    await botao('Lançar a falta').click()
    const sugeridos = pagina.getByRole('region', { name: 'Sugeridos' }).getByRole('button')
    // Skips suggestions that need a release, which would add steps and break the count of five.
    await sugeridos.filter({ hasNotText: 'exige liberação' }).first().click()
    await botao('Escalar').click()
    await expect(pessoas.filter({ hasText: funcionarioNome })).toContainText('Coberto por')
  },
)
