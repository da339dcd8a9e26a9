/*
 * Checks how places are filled in the email templates and how an environment's report texts
 * override the defaults, using plain objects and no server.
 */
import { describe, expect, test } from 'vitest'
import { modelosDeEmail } from './modelosDeEmail'
import { preencherTexto } from './preencherTexto'
import { frasesDoRelatorio, tratamentosDoRelatorio } from './textosDoRelatorio'

describe('textos com lugares', () => {
  test('o convite sem descrição termina na frase de antes, sem linha em branco', () => {
    // `descricao` is missing, so its line goes; `nome` is empty, but the greeting has other words
    // and stays.
    const corpo = preencherTexto(modelosDeEmail.conviteEvento.corpo, {
      nome: '',
      empresa: 'Guarda Alfa',
      evento: 'Baile',
    })
    expect(corpo).toBe('Olá, !\n\nA Guarda Alfa está montando a equipe para o Baile e gostaria de contar com você.')
  })
  // The `toString` case guards against reading inherited properties as values.
  test.each([
    ['{{ as_hora }} e {{gerado_em}}', { as_hora: ' 22:00 ', gerado_em: 1 }, '22:00 e 1'],
    ['a {{nada}} b', {}, 'a b'],
    ['{{toString}}x', {}, 'x'],
    [null, {}, ''],
  ])('%j', (modelo, variaveis, texto) => expect(preencherTexto(modelo, variaveis)).toBe(texto))
})

test('o relatório usa as palavras do ambiente onde ele as escreveu', () => {
  // `semAchados` must come back trimmed, while the blank `rodape` must fall back to the default.
  const config = {
    textosRelatorio: { semAchados: ' Nada achado. ', rodape: '  ' },
    tratamentosRisco: { Chuva: 'Toldos.' },
  }
  expect(frasesDoRelatorio(config)).toMatchObject({
    semAchados: 'Nada achado.',
    rodape: expect.stringContaining('gerado_em'),
  })
  expect(tratamentosDoRelatorio(config).Chuva).toBe('Toldos.')
  expect(Object.keys(tratamentosDoRelatorio(null)).length).toBeGreaterThan(3)
})
