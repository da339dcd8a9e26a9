/*
 * Drives the espelho page in a real browser as the HR user, against a seeded server and a captured
 * mailbox. The first journey takes place early in the following month: answers are read, one sheet
 * is printed, another is sent for signature, and a punch deleted after signing must show up as a
 * change. The second stays inside the month and checks that publishing twice alters the portal
 * just when the punches differ. Both edit the database directly and expect the open page to
 * notice.
 */
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { DocumentoPublicado } from '@/comunicacao/publicados/publicado'
import { papelDoBotao } from '@/escalas/relatorios/paraPercursos'
import type { Ponto } from '../tipos'

/**
 * Fixes the public address, so that the link in the letter can be matched in full further down.
 */
const percurso = percursoComCorreio.extend({
  variaveis: async ({ smtp }, usar) => usar({ ...smtp.variaveis, ENDERECO_PUBLICO: 'https://sistema.example' }),
})
/**
 * Playwright matches names by substring unless told otherwise, which could let a short label hit a
 * longer button.
 */
const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })

percurso.describe('antes de se pagar o mês passado', () => {
  // On 2 November the page opens on October, hence 10/2026 and 2026-10 in the steps below.
  percurso.use({ agora: '2026-11-02 18:00' })

  percurso(
    'o RH lê as respostas do mês, imprime um espelho numa folha só e manda outro para assinar',
    async ({ abrir, smtp, servidor }) => {
      const { banco } = servidor.meios
      const rh = await abrir('rh', '/app/espelho-ponto')
      await rh.getByText('8 publicado(s) · 3 concordaram · 1 com ressalva · 1 não concordaram').click()
      await expect(rh.getByText(/Não concordo: .+ papel republicado em /)).toBeVisible()

      // The index counts from zero, so this is the second row left once those without records are
      // filtered out.
      await rh.getByRole('row').filter({ hasNotText: 'sem registro' }).nth(1).press('Space')
      const papel = await papelDoBotao(botao(rh, 'Imprimir espelho'))
      const pdf = await papel.pdf({ preferCSSPageSize: true })
      // Counts page objects in the PDF. The word boundary leaves out the /Pages tree node, and
      // latin1 maps each byte to one character, so binary content cannot break the decoding.
      expect(pdf.toString('latin1').match(/\/Type \/Page\b/g)).toHaveLength(1)
      await botao(rh, 'Fechar').click()

      await botao(rh, 'Acompanhar assinaturas').click()
      await expect(rh.getByText('Pendente (prazo vencido)')).toBeVisible()
      await botao(rh, 'Fechar').click()

      await botao(rh, 'Enviar para assinatura').click()
      await botao(rh, 'Continuar').click()
      const janela = rh.getByRole('dialog')
      await janela.getByRole('radio', { name: 'Escolher pessoas' }).click()
      await janela.getByLabel('Buscar a pessoa').fill('Adriano Farias')
      await rh.getByRole('option', { name: /Adriano Farias/ }).click()
      await botao(rh, 'Continuar').click()
      await botao(rh, '+ Adicionar assinatura da empresa').click()
      // A company signature with nothing filled in must block the wizard; removing it opens the
      // way again.
      await expect(botao(rh, 'Continuar')).toBeDisabled()
      await botao(rh, 'Remover').click()
      await botao(rh, 'Continuar').click()
      await botao(rh, 'Enviar 1 espelho(s)').click()
      await rh.getByText('1 espelho(s) enviado(s).').waitFor({ timeout: 30_000 })
      // Picks the letter by its subject, as others may have reached the same mailbox.
      const [carta] = smtp.cartas.filter(({ assunto }) => assunto.includes('Espelho de ponto 10/2026'))
      expect(carta?.texto).toMatch(/https:\/\/sistema\.example\/assinatura\/demonstracao\/\w{48}/)
      await botao(rh, 'Fechar').click()

      // Uma batida corrigida depois de a pessoa assinar: o papel dela já não diz o que o ponto diz.
      const [assinado] = await banco.buscar<{ origem: { funcionarioId: string } }>(`${RAIZ}/assinaturas`, {
        filtros: [
          ['origem.competencia', '==', '2026-10'],
          ['situacao', '==', 'concluido'],
        ],
      })
      // The upper bound is exclusive, so the punch comes from the 10th to the 19th, well inside
      // the month.
      const [batida] = await banco.buscar<Ponto>(`${RAIZ}/pontos`, {
        filtros: [
          ['funcionarioId', '==', assinado!.origem.funcionarioId],
          ['data', '>=', '2026-10-10'],
          ['data', '<', '2026-10-20'],
        ],
        ordem: [['data', 'asc']],
      })
      // Deleting the punch makes the recalculated month differ from the one that was signed,
      // without the page being reloaded.
      await banco.apagar(`${RAIZ}/pontos/${batida!.id}`)
      await rh.getByText('O ponto mudou depois da assinatura (1)').click()
      await rh.getByRole('combobox', { name: 'Assinatura', exact: true }).click()
      await rh.getByRole('option', { name: 'Mudou depois' }).click()
      await expect(rh.getByRole('row', { name: /o ponto mudou depois/ })).toBeVisible()
      await botao(rh, 'Enviar de novo').click()
      for (let passo = 0; passo < 3; passo++) await botao(rh, 'Continuar').click()
      await expect(botao(rh, 'Enviar 1 espelho(s)')).toBeEnabled()
    },
  )
})

percurso.describe('no fim do mês', () => {
  // On 30 November the current month is the one open, so the reference is 2026-11.
  percurso.use({ agora: '2026-11-30 18:00' })

  percurso(
    'publicar de novo um espelho só mexe no que está no portal se o ponto mudou',
    async ({ abrir, servidor }) => {
      const rh = await abrir('rh', '/app/espelho-ponto')
      const janela = rh.getByRole('dialog')
      // The same steps run twice: the first pass publishes, the second finds an unchanged paper
      // and publishes nothing.
      for (const desfecho of ['1 espelho publicado.', '0 espelhos publicados; 1 já estava no portal.']) {
        await botao(rh, 'Publicar no portal').click()
        await janela.getByRole('radio', { name: 'Escolher pessoas' }).click()
        await janela.getByLabel('Buscar a pessoa').fill('Adriano Farias')
        await rh.getByRole('option', { name: /Adriano Farias/ }).click()
        await botao(rh, 'Publicar 1 espelho').click()
        await expect(rh.getByText(desfecho)).toBeVisible()
      }
      await expect(rh.getByText('1 publicado(s)')).toBeVisible()

      const { banco } = servidor.meios
      const [publicado] = await banco.buscar<DocumentoPublicado>(`${RAIZ}/documentos_publicados`, {
        filtros: [
          ['tipo', '==', 'espelho'],
          ['referencia', '==', '2026-11'],
        ],
      })
      const [batida] = await banco.buscar<Ponto>(`${RAIZ}/pontos`, {
        filtros: [
          ['funcionarioId', '==', publicado!.funcionarioId],
          ['data', '>=', '2026-11-10'],
          ['data', '<', '2026-11-20'],
        ],
      })
      await banco.apagar(`${RAIZ}/pontos/${batida!.id}`)
      await rh.getByText('em 1 o ponto mudou depois').click()
      await botao(rh, 'Publicar de novo').click()
      await botao(rh, 'Publicar 1 espelho').click()
      // O aviso da primeira publicação pode ainda estar na tela.
      await expect(rh.getByText('1 espelho publicado.').last()).toBeVisible()
      // Once the new paper is out, the portal and the punches agree again and the notice has to
      // go.
      await expect(rh.getByText('em 1 o ponto mudou depois')).toBeHidden()
    },
  )
})
