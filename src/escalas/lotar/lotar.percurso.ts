/*
 * Drives the schedule screens in a browser and checks the outcome on the page and, where something
 * is saved, in the test database. The longer scenarios prepare their records through banco, then
 * open the app as a given role and click by accessible name, as a user would. Steps within a
 * scenario depend on one another: messages are awaited before going on, and later checks rely on
 * what earlier steps saved. Each describe block fixes the clock, because the expected dates and
 * counts are worked out from it.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Lotacao } from '../tipos'

/**
 * Takes the last match because a confirm button can carry the same name as the button that opened
 * it, as with 'Zerar a escala'. The exact flag keeps 'Encerrar' from matching 'Encerrar a
 * lotação'; Playwright ignores it when the name is a regular expression.
 */
const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true }).last()

async function escolherPessoa(pagina: Page, campo: string, nome: string) {
  await pagina.getByRole('combobox', { name: campo }).fill(nome)
  await pagina.getByRole('option', { name: nome }).click()
}

async function escolherPosto(pagina: Page, nome: string) {
  await pagina.getByRole('dialog').getByRole('combobox', { name: 'Posto', exact: true }).click()
  await pagina.getByRole('option', { name: nome }).click()
}

percurso.describe(() => {
  // Half an hour before the year ends, so the base days fall on both sides of the year's turn.
  percurso.use({ agora: '2026-12-31 23:30' })
  const POSTO = 'Guarita do Dique'
  const VIGILANTES = ['Odete Quaresma', 'Ulisses Bandeira', 'Zélia Trindade', 'Nestor Valadão']

  percurso(
    'a operação põe quatro vigilantes em 12x36 num posto; o menor de idade não entra à noite',
    async ({ abrir, servidor }) => {
      const { banco } = servidor.meios
      // Two pairs taking turns on a 12x36 put two guards on each night, which is why the agenda
      // later expects no vacancy and 14 shifts, as many as seven nights need.
      const previstos = [{ funcao: 'Vigilante', quantidade: 4, escala: '12x36', horaInicio: '19:00', horaFim: '07:00' }]
      await banco.gravar(`${RAIZ}/postos/dique`, { nome: POSTO, clienteId: 'cliente-03', previstos })
      const ficha = { cargo: 'Vigilante', status: 'Ativo', empresaId: VIGILANCIA, dataNasc: '1990-01-01' }
      // The index becomes the id, v0 to v3, which ties the final check to the order in which
      // people were added.
      for (const [i, nome] of VIGILANTES.entries()) await banco.gravar(`${RAIZ}/funcionarios/v${i}`, { ...ficha, nome })
      // Seventeen on the fixed date, and the post's shift from 19:00 to 07:00 covers the whole
      // stretch from 22:00 to 05:00.
      await banco.gravar(`${RAIZ}/funcionarios/menor`, {
        ...ficha,
        nome: 'Teo Aprendiz',
        cargo: 'Porteiro',
        dataNasc: '2009-06-01',
      })

      const pagina = await abrir('operacoes', '/app/escalas')
      await botao(pagina, 'Montar equipe').click()
      await escolherPosto(pagina, POSTO)
      // Three go in as a team and the fourth is created alone afterwards, so both ways of creating
      // must agree on the next base day.
      for (const nome of VIGILANTES.slice(0, 3)) await escolherPessoa(pagina, 'Acrescentar à equipe', nome)
      await botao(pagina, 'Criar as escalas').click()
      await pagina.getByText('3 escalas criadas.').waitFor()
      await botao(pagina, 'Concluir').click()

      await botao(pagina, 'Nova escala').click()
      await escolherPessoa(pagina, 'Pessoa', 'Teo Aprendiz')
      await escolherPosto(pagina, POSTO)
      await botao(pagina, 'Criar a escala').click()
      await expect(pagina.getByRole('alert').getByText(/menor de 18 não trabalha entre 22:00 e 05:00/)).toBeVisible()
      await expect(botao(pagina, 'Escalar por emergência')).toHaveCount(0)
      await escolherPessoa(pagina, 'Pessoa', VIGILANTES[3]!)
      await pagina.getByText(/É a semana longa do próprio plantão/).waitFor()
      await botao(pagina, 'Criar a escala').click()
      await pagina.getByText(`Escala de ${VIGILANTES[3]} criada.`).waitFor()

      const lotacoes = await banco.buscar<Lotacao>(`${RAIZ}/escalas`, { filtros: [['postoId', '==', 'dique']] })
      // Base days alternate, leaving v0 and v2 on one night and v1 and v3 on the next.
      expect(Object.fromEntries(lotacoes.map(l => [l.funcionarioId, l.diaBase]))).toEqual({
        v0: '2026-12-31',
        v1: '2027-01-01',
        v2: '2026-12-31',
        v3: '2027-01-01',
      })

      await navegar(pagina, '/app/agenda-escala?posto=dique')
      await expect(pagina.getByText(/^0 vagas a cobrir · 14 turnos a publicar/)).toBeVisible()
      await navegar(pagina, '/app/postos')
      await pagina
        .getByRole('main')
        .getByPlaceholder(/^Posto,/)
        .fill(POSTO)
      await pagina.getByRole('button', { name: `Ver a equipe de ${POSTO}:` }).click()
      await pagina.getByRole('radio', { name: 'Histórico (4)' }).click()
      await expect(pagina.getByText('Entrou', { exact: true })).toHaveCount(4)
    },
  )

  percurso(
    'o RH resolve os alertas: zera um afastado, repete uma folga, encerra uma lotação e desfaz',
    async ({ abrir, servidor }) => {
      const { banco } = servidor.meios
      const lotadosEm = (postoNome: string) =>
        banco.buscar<Lotacao>(`${RAIZ}/escalas`, { filtros: [['postoNome', '==', postoNome]] })
      const [um, outro] = await lotadosEm('Portão dos Alunos')
      // With the same base day both people work and rest together, which opens the days with
      // nobody that the alert below lists.
      await banco.atualizar(`${RAIZ}/escalas/${outro!.id}`, { diaBase: um!.diaBase })
      const [afastado] = await lotadosEm('Garagem')
      // Changes just the person's record while the schedule stays active; that mismatch raises the
      // alert that zeroing must clear.
      await banco.atualizar(`${RAIZ}/funcionarios/${afastado!.funcionarioId}`, { status: 'Afastado' })

      const rh = await abrir('rh', '/app/escalas')
      await rh.getByRole('button', { name: 'Confira antes que vire falta' }).click()
      await botao(rh, 'Zerar a escala').click()
      await rh.getByLabel('Primeiro dia sem escala').fill('31/12/2026')
      await escolher(rh, 'Motivo', 'Licença não remunerada')
      await botao(rh, 'Zerar a escala').click()
      await rh.getByText(/^Escala zerada para [1-9]/).waitFor()
      await expect(rh.getByText('Afastado com escala ativa')).toHaveCount(0)

      await rh
        .getByRole('listitem')
        .filter({ hasText: 'Dias sem ninguém · Portão dos Alunos' })
        .getByRole('button')
        .click()
      const quadro = rh.getByRole('table', { name: 'Os dias de Portão dos Alunos' })
      const pessoa = quadro.getByRole('button').first()
      // The name is read from the screen because the order of the board decides who comes first;
      // guardada then finds the record by it.
      const nome = await pessoa.locator('span').first().innerText()
      const guardada = async () =>
        (
          await servidor.meios.banco.buscar<Lotacao>(`${RAIZ}/escalas`, { filtros: [['funcionarioNome', '==', nome]] })
        )[0]!
      await pessoa.click()
      await botao(rh, 'Próximo mês').click()
      await rh
        .getByRole('button', { name: /: trabalha$/ })
        .nth(3)
        .click()
      await rh.getByText('Repetir nos próximos meses').click()
      await botao(rh, 'Salvar').click()
      await rh.getByText(/^Jornada salva e \d dias repetidos/).waitFor()
      await botao(rh, 'Desfazer').click()
      await rh.getByText('Repetição desfeita: os dias voltaram para a escala.').waitFor()
      // Undoing the repetition keeps the day that was edited by hand, so one adjustment remains.
      // guardada reads the database again at each poll.
      await expect.poll(async () => (await guardada()).diasAjustados).toHaveLength(1)

      await pessoa.click()
      await botao(rh, 'Encerrar a lotação').click()
      await botao(rh, 'Encerrar').click()
      await rh.getByText(`Lotação de ${nome} encerrada — saiu de Portão dos Alunos.`).waitFor()
      await botao(rh, 'Desfazer').click()
      await rh.getByText('Lotação reaberta, com a mesma jornada.').waitFor()
      await expect.poll(async () => (await guardada()).status).toBe('Ativo')
    },
  )
})

percurso.describe(() => {
  percurso.use({ agora: '2026-11-30 18:00' })

  percurso(
    'de 6x1 para 5x2 no meio do mês, em lote ou pela ficha, os sábados de antes continuam contando',
    async ({ abrir, servidor }) => {
      const { banco } = servidor.meios
      const jornada = { tipoJornada: '6x1', horaEntrada: '09:10', horaSaida: '17:30', intervaloMin: 60 }
      for (const [id, nome] of Object.entries({ iara: 'Iara Quintela', joel: 'Joel Quintela' })) {
        await banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome, status: 'Ativo', admissao: '2026-11-03' })
        await banco.gravar(`${RAIZ}/escalas/${id}`, {
          funcionarioId: id,
          postoId: 'posto-03',
          status: 'Ativo',
          ...jornada,
        })
      }
      // Sem batida nenhuma, cada dia de trabalho é uma falta: as barras contam os dias da escala.
      const lista = await abrir('rh', '/app/funcionarios')
      await lista.getByPlaceholder(/^Nome,/).fill('Quintela')
      await lista.getByRole('radio', { name: 'Cartões' }).click()
      // A count of 2 means both cards show the same number. This page is not reloaded after the
      // changes, so the new figures have to reach it by themselves.
      const comFaltas = (faltas: number) => lista.getByRole('img', { name: `Frequência do mês: ${faltas} faltas` })
      const SEM_MUDAR = 23
      // From Monday 16 November the 5x2 frees the Saturdays 21 and 28, taking 2 from 23; Saturdays
      // 7 and 14 stay working days.
      const SEM_DOIS_SABADOS = 21
      await expect(comFaltas(SEM_MUDAR)).toHaveCount(2)

      const rh = await abrir('rh', '/app/escalas')
      await rh.getByRole('button', { name: 'Ajustar as escalas ao limite' }).click()
      await rh
        .getByRole('listitem')
        .filter({ hasText: '6x1 09:10–17:30' })
        .getByRole('button', { name: 'Mudar para 5x2' })
        .click()
      await rh.getByLabel('A jornada nova vale a partir de').fill('16/11/2026')
      // This first click must be held back: 2 Saturdays for 2 people make 4 past days, which have
      // to be confirmed before the second click applies the change.
      await botao(rh, 'Aplicar em 2 lotações').click()
      await rh.getByText('Confirme os dias já passados que mudam de lado antes de aplicar.').waitFor()
      await rh.getByLabel('Li e confirmo: 4 dia(s) já passado(s) mudam de lado em 2 lotações.').check()
      await botao(rh, 'Aplicar em 2 lotações').click()
      await expect(comFaltas(SEM_DOIS_SABADOS)).toHaveCount(2)

      await botao(rh, 'Desfazer').click()
      await botao(rh, 'Desfazer o lote').click()
      await rh.getByText('Lote desfeito: 2 lotações voltaram ao que eram.').waitFor()
      await expect(comFaltas(SEM_MUDAR)).toHaveCount(2)

      await rh.goto('/app/funcionarios?ficha=iara&aba=contrato')
      await rh.getByRole('combobox', { name: 'Jornada', exact: true }).click()
      await rh.getByRole('option', { name: '5x2' }).click()
      await rh.getByLabel('A jornada nova vale a partir de').fill('16/11/2026')
      await rh.getByLabel('Li e confirmo: 2 dia(s) já passado(s) mudam de lado.').check()
      await botao(rh, /^Salvar/).click()
      // One card, because the form changed one of the two people; the other stays at 23.
      await expect(comFaltas(SEM_DOIS_SABADOS)).toHaveCount(1)
      // The old schedule is kept up to the day before the new one starts, so days until the 15th
      // are still judged as 6x1.
      await expect
        .poll(() => banco.ler(`${RAIZ}/escalas/iara`))
        .toMatchObject({
          jornadasAnteriores: [{ ate: '2026-11-15', tipoJornada: '6x1' }],
          alteracaoDaEscala: { porNome: expect.any(String) },
        })
    },
  )
})

percurso('com as cores que a pessoa impõe à tela, vê-se em que dias cada um trabalha', async ({ abrir }) => {
  const pagina = await abrir('operacoes', '/app/escalas', { forcedColors: 'active' })
  const dias = pagina.getByTitle('Próximos 7 dias: cheio = trabalha').first().locator('span')
  await expect(dias).toHaveCount(7)
  // Forced colours override the page's own backgrounds, so a worked day is told by its ::after
  // having the colour of the body text. Both outcomes must appear: a strip entirely filled or
  // entirely empty tells nothing.
  const cheios = await dias.evaluateAll(todos =>
    todos.map(dia => getComputedStyle(dia, '::after').backgroundColor === getComputedStyle(document.body).color),
  )
  expect(new Set(cheios)).toEqual(new Set([true, false]))
})
