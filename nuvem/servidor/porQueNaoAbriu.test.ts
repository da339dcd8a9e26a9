import { expect, test } from 'vitest'
import { porQueNaoAbriu } from './porQueNaoAbriu'

test('uma pasta nova num disco só de leitura, ou por montar, também se diz numa frase', () => {
  const erro = { code: 'ENOENT', syscall: 'mkdir', path: '/mnt/disco/dados' }
  expect(porQueNaoAbriu(Object.assign(new Error('ENOENT: no such file or directory'), erro))).toBe(
    'Não consigo gravar em /mnt/disco/dados. Confira as permissões da pasta, ou escolha outra com DADOS.',
  )
})
