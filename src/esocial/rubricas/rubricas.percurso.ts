/*
 * Drives the rubrics tab in a browser from a spreadsheet import to drafted events, then tries a
 * deactivation that must be refused. The steps depend on each other: the imported rows arrive
 * without a nature, accepting suggestions fills it in for two of them, and the drafts are
 * generated after that. The event is then read straight from the database, since the screen shows
 * just a count.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'

/**
 * The empty third column leaves all three rows without a nature. X1 and X2 get a high-confidence
 * suggestion from their names; X3 does not, hence the 2 in the accept button.
 */
const PLANILHA = [
  'Código;Descrição;Natureza;Tipo;INSS;IRRF;FGTS',
  'X1;Adic. Not. 35%;;Provento;11;11;11',
  'X2;Desc. VT extra;;Desconto;00;9;00',
  'X3;Quebra de caixa;;Provento;11;11;11',
].join('\n')

percurso(
  'o RH importa uma planilha, aceita as sugestões certas e gera os S-1010; a rubrica em uso não se desativa',
  async ({ abrir, servidor }) => {
    const rh = await abrir('rh', `/app/esocial?aba=rubricas&empresa=${SERVICOS}`)
    const janela = rh.getByRole('dialog')
    await rh.getByRole('button', { name: 'Importar' }).click()
    await janela
      .getByLabel('Arquivo')
      .setInputFiles({ name: 'tabela.csv', mimeType: 'text/csv', buffer: Buffer.from(PLANILHA) })
    await expect(janela.getByText('Sem natureza: 3')).toBeVisible()
    await janela.getByRole('button', { name: 'Importar' }).click()
    await expect(janela.getByText('0 rubrica(s) nova(s), 3 sem natureza (pendentes)')).toBeVisible()
    await janela.getByRole('button', { name: 'Fechar' }).last().click()

    await rh.getByRole('button', { name: 'Aceitar as de confiança alta (2)' }).click()
    await janela.getByRole('button', { name: 'Aceitar 2' }).click()
    // Four is more than the three imported rows, so this count also depends on rubrics already in
    // the demonstration company.
    await rh.getByRole('button', { name: 'Gerar os S-1010 (4)' }).click()
    await janela.getByRole('button', { name: 'Gerar 4' }).click()
    await expect(rh.getByText('4 S-1010 gerado(s) como rascunho.')).toBeVisible()
    const eventos = await servidor.meios.banco.buscar(`${RAIZ}/esocial_eventos`, {
      filtros: [['referencia.codRubr', '==', 'X1']],
    })
    // The array must match in length too, so a second event for X1 would fail here.
    expect(eventos).toMatchObject([
      { situacao: 'rascunho', operacao: 'inclusao', entrada: { dados: { natRubr: '1205' } } },
    ])

    await rh
      .getByRole('listitem')
      .filter({ hasText: /^001 · Salário/ })
      .getByRole('button', { name: 'Desativar' })
      .click()
    await janela.getByLabel('Motivo').fill('Não se usa mais')
    await janela.getByRole('button', { name: 'Desativar' }).click()
    await expect(janela.getByText('A folha usa esta rubrica na verba "Salário".')).toBeVisible()
  },
)
