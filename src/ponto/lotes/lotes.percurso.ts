/*
 * Drives the batch presence screen in a browser, from importing punches and giving presence to
 * launching absences, undoing batches and printing manual sheets. Each scenario starts from the
 * same two people on one post, written to the database beforehand. Several keep a second page open
 * on Olga's record and read her calendar there, so an action on one page is judged by what the
 * other shows. Steps within a scenario build on each other, and the expected counts depend on
 * their order.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { papelDoBotao } from '@/escalas/relatorios/paraPercursos'

// The clock stands after the 17:00 end of shift on the last day of November, so the whole month
// can be judged.
percurso.use({ agora: '2026-11-30 18:00' })

const TELA = '/app/presenca-em-lote'
const FICHA = '/app/funcionarios?ficha=olga&aba=frequencia'
const PIS = '12345678919'
const COMERCIAL = { status: 'Ativo', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
/**
 * Both people start on 9 November, so earlier days add nothing to the counts below.
 */
const NO_QUADRO = { status: 'Ativo', admissao: '2026-11-09', pontoDesde: '2026-11-09', cargo: 'Porteira' }
const REGISTROS = {
  'postos/antigo': { nome: 'Portaria Antiga', clienteId: 'cliente-03', ativo: true },
  'funcionarios/olga': { ...NO_QUADRO, nome: 'Olga Antiga', pis: PIS },
  'funcionarios/paula': { ...NO_QUADRO, nome: 'Paula Antiga' },
  'escalas/olga': { ...COMERCIAL, funcionarioId: 'olga', postoId: 'antigo' },
  'escalas/paula': { ...COMERCIAL, funcionarioId: 'paula', postoId: 'antigo' },
}
/**
 * For i = 0 the line is 000000001, then 3, 10112026 (10 November 2026), 0800 and the PIS after a
 * zero. The single digit from i + 1 keeps the sequence number at nine characters only up to nine
 * punches.
 */
const AFD = ['0800', '1200', '1300', '1700'].map((hora, i) => `00000000${i + 1}310112026${hora}0${PIS}`)

const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true })
const aba = (pagina: Page, name: string) => pagina.getByRole('radio', { name }).click()
const dia = (pagina: Page, numero: number) =>
  pagina.getByRole('button', { name: new RegExp(`^${numero} de novembro de 2026`) })

percurso.beforeEach(async ({ servidor }) => {
  for (const [caminho, dados] of Object.entries(REGISTROS))
    await servidor.meios.banco.gravar(`${RAIZ}/${caminho}`, dados)
})

percurso('o RH importa um AFD duas vezes, dá presença ao posto e desfaz os dois lotes', async ({ abrir, servidor }) => {
  const [rh, ficha] = await Promise.all([abrir('rh', TELA), abrir('rh', FICHA)])
  const enviarOAfd = () =>
    rh.getByLabel('Arquivo de batidas').setInputFiles({
      name: 'portaria.txt',
      mimeType: 'text/plain',
      buffer: Buffer.from([...AFD, 'rabisco'].join('\r\n')),
    })
  // Fixes the starting state: without this, the later change to 'Presente 8h00' would not prove
  // that the import caused it.
  await expect(dia(ficha, 10)).toHaveAccessibleName(/Falta/)

  await aba(rh, 'Importar')
  await enviarOAfd()
  await expect(rh.getByText('Linha 5: não começa com o número sequencial')).toBeVisible()
  await rh.getByLabel('Motivo').fill('Relógio antigo')
  await botao(rh, 'Importar batidas').click()
  await expect(rh.getByText('4 batidas importadas para 1 pessoa.')).toBeVisible()
  await expect(dia(ficha, 10)).toHaveAccessibleName(/Presente 8h00/)
  // Sending the same file again must find all four punches already stored. The reason is filled in
  // so that a missing reason can't be what keeps the button disabled.
  await enviarOAfd()
  await expect(rh.getByText('Não entram: 4 já no sistema.')).toBeVisible()
  await rh.getByLabel('Motivo').fill('De novo')
  await expect(botao(rh, 'Importar batidas')).toBeDisabled()

  await aba(rh, 'Dar presença')
  await escolher(rh, 'Posto', 'Portaria Antiga')
  await expect(rh.getByText('A gravar: 0 dias de 0 pessoas')).toBeVisible()
  await rh.getByText('Marcar todos (2)').click()
  // Both people have the same schedule and admission date, but Olga's day 10 already has punches:
  // 14 days for her plus 15 for Paula make 29.
  await expect(rh.getByText('A gravar: 29 dias de 2 pessoas')).toBeVisible()
  await rh.getByRole('button', { name: /Olga Antiga/ }).click()
  // Marks day 12 as an absence for Olga, which takes the total from 29 to 28 and leaves that day
  // as 'Falta' on her record.
  await dia(rh, 12).click()
  await rh.getByLabel('Motivo').fill('Livro de ponto')
  await botao(rh, 'Gravar presença').click()
  await expect(rh.getByText('Presença gravada: 28 dias de 2 pessoas.')).toBeVisible()
  await expect(dia(ficha, 11)).toHaveAccessibleName(/8h00/)
  await expect(dia(ficha, 12)).toHaveAccessibleName(/Falta/)

  // A lista refeita empurra o botão.
  await expect(rh.getByText('A gravar: 0 dias de 0 pessoas')).toBeVisible()
  await botao(rh, 'Lançar faltas deste grupo').click()
  await rh.getByText('Olga Antiga', { exact: true }).click()
  await rh.getByText('Paula Antiga', { exact: true }).click()
  await dia(rh, 13).click()
  await rh.getByLabel('Motivo').fill('Apontada no livro')
  const atestado = { funcionarioId: 'paula', data: '2026-11-13', status: 'Atestado', grupoId: 'a' }
  // The medical certificate goes directly into the database after Paula was picked, so the launch
  // of two absences meets a conflict. The dialog must name her, and going on must launch just
  // Olga's.
  await servidor.meios.banco.gravar(`${RAIZ}/ocorrencias/a`, atestado)
  await botao(rh, 'Lançar 2 faltas').click()
  await expect(rh.getByRole('dialog')).toContainText('Paula Antiga')
  await botao(rh, 'Lançar as outras faltas').click()
  await expect(rh.getByText('1 falta lançada.')).toBeVisible()
  await expect(dia(ficha, 13)).toHaveAccessibleName(/Falta/)

  await aba(rh, 'Lotes')
  // The presence batch is undone before the import, the reverse of the order in which they were
  // made. Waiting for the dialog to hide keeps the next click from landing on the one still
  // closing.
  for (const motivo of ['Livro de ponto', 'Relógio antigo']) {
    const lote = rh.getByRole('listitem').filter({ hasText: new RegExp(`: ${motivo}`) })
    await lote.getByRole('button', { name: 'Desfazer' }).click()
    await rh.getByLabel('Motivo').fill('Engano')
    await botao(rh, 'Desfazer lote').click()
    await expect(lote.getByText('Desfeito', { exact: true })).toBeVisible()
    await expect(rh.getByRole('dialog')).toBeHidden()
  }
  // Day 10 came from the import and day 11 from the presence batch, so both returning to 'Falta'
  // shows that each undo took effect.
  for (const numero of [10, 11]) await expect(dia(ficha, numero)).toHaveAccessibleName(/Falta/)
})

percurso('as batidas exportadas de outro relógio entram no dia trabalhado, e não no da admissão', async ({ abrir }) => {
  const [rh, ficha] = await Promise.all([abrir('rh', TELA), abrir('rh', FICHA)])
  const enviar = (saida: string) => {
    // The sheet has two date columns, admission (09/11) before worked day (10/11), so picking the
    // first date found would put the punches on the wrong day. Zilda's PIS belongs to nobody
    // registered here; her two punches are reported while Olga's still go in.
    const planilha = `Nome da empresa;Nome do funcionário;PIS do funcionário;Data de Admissão do funcionário;Dia;Entrada 1;Saída 1
Casa Azul;Olga Antiga;${PIS};09/11/2026;10/11/2026;08:00;${saida}
Casa Azul;Zilda de Fora;12056412547;09/11/2026;10/11/2026;08:00;17:00`
    const arquivo = { name: 'ponto.csv', mimeType: 'text/csv', buffer: Buffer.from(planilha) }
    return rh.getByLabel('Arquivo de batidas').setInputFiles(arquivo)
  }
  await aba(rh, 'Importar')
  await enviar('17:00')
  await expect(rh.getByText('PIS 12056412547 (Zilda de Fora): 2 batidas')).toBeVisible()
  await rh.getByLabel('Motivo').fill('Relógio antigo')
  await botao(rh, 'Importar batidas').click()
  await expect(rh.getByText('2 batidas importadas para 1 pessoa.')).toBeVisible()
  await expect(dia(ficha, 10)).toHaveAccessibleName(/Presente/)
  await expect(dia(ficha, 9)).toHaveAccessibleName(/Falta/)

  // Same person and day with another exit time: this is a conflict with the imported hours, not a
  // repeat, and it blocks the import even with a reason given.
  await enviar('19:00')
  await expect(rh.getByText('1 pessoa com dias já importados com outras horas')).toBeVisible()
  await expect(rh.getByText('Olga Antiga: 10/11')).toBeVisible()
  await rh.getByLabel('Motivo').fill('Saída corrigida')
  await expect(botao(rh, 'Importar batidas')).toBeDisabled()
})

percurso('pela ficha, um dia de trabalho vira registro externo, e uma folga não', async ({ abrir }) => {
  const rh = await abrir('rh', FICHA)
  // 14 November 2026 is a Saturday, a day off in the 5x2 schedule, so the request is refused; the
  // 11th is a Wednesday and goes through.
  await dia(rh, 14).click()
  await botao(rh, 'Registro externo').click()
  await expect(rh.getByText('Não marquei como registro externo: folga da escala — o registro')).toBeVisible()
  await rh.getByRole('dialog').last().getByTitle('Fechar').click()
  await dia(rh, 11).click()
  await botao(rh, 'Registro externo').click()
  await expect(dia(rh, 11)).toHaveAccessibleName(/8h00/)

  await botao(rh, 'Folha de ponto manual').click()
  await botao(rh, 'Publicar no portal').click()
  await expect(rh.getByText('1 folha está no portal.')).toBeVisible()
})

percurso('as folhas manuais de um mês de 31 dias saem uma página por pessoa', async ({ abrir, servidor }) => {
  // Repeating the name and the role four times makes the header text wrap, which, together with
  // the 31 rows of December, pushes the sheet towards a second page.
  const comprida = { nome: 'Olga Antiga de Albuquerque '.repeat(4), cargo: 'Encarregada de portaria '.repeat(4) }
  await servidor.meios.banco.atualizar(`${RAIZ}/funcionarios/olga`, comprida)
  const rh = await abrir('rh', TELA)
  await aba(rh, 'Lotes')
  await botao(rh, 'Folha de ponto manual').click()
  await escolher(rh, 'Competência', '12/2026')
  await escolher(rh, 'Posto', 'Portaria Antiga')
  const papel = await papelDoBotao(botao(rh, 'Imprimir 2 folhas'))
  await expect(papel.getByText('Feriado · Natal')).toHaveCount(2)
  const pdf = await papel.pdf({ preferCSSPageSize: true })
  // Counts the page objects in the raw PDF. The \b keeps '/Type /Pages', the page tree node, out
  // of the count, and latin1 maps each byte to one character so that binary content doesn't
  // disturb the search.
  expect(pdf.toString('latin1').match(/\/Type \/Page\b/g)).toHaveLength(2)
})
