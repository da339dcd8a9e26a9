import { mkdtempSync, rmSync, statSync, utimesSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { abrirSegredos } from './segredos'

test('depois da primeira vez nada se escreve na pasta: o disco pode estar cheio', () => {
  const pasta = mkdtempSync(join(tmpdir(), 'segredos-'))
  onTestFinished(() => rmSync(pasta, { recursive: true }))
  const primeiros = abrirSegredos(pasta)
  utimesSync(pasta, 0, 0)
  expect(abrirSegredos(pasta)).toEqual(primeiros)
  expect(statSync(pasta).mtimeMs).toBe(0)
})
