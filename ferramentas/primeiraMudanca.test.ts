/*
 * Replays the diffs of a Markdown guide on a temporary copy of the project and expects the
 * compiler and one test file to pass there. A second test makes its own edit on such a copy and
 * expects compile errors in two files. Each edit travels as a pair of texts, before and after, to
 * the one helper that copies, replaces and hands back the folder.
 */
import { mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { cp } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { rodar } from './base/processos'

const O_PROJETO = ['src', 'nuvem', 'ferramentas', 'package.json', 'tsconfig.json', 'vite.config.ts', 'vitest.config.ts']

/**
 * With '+' left out, what remains is the text before the change; with '-', the text after. Context
 * lines stay in both, less their first character.
 */
const semAMarca = (linhas: readonly string[], deFora: '+' | '-') =>
  linhas.flatMap(linha => (linha.startsWith(deFora) ? [] : linha.slice(1))).join('\n')

/** Cada trecho começa por "@@ arquivo @@", e cada lugar dele, por outro "@@ … @@". */
const mudancasDoGuia = () =>
  [...readFileSync('docs/primeira-mudanca.md', 'utf8').matchAll(/^```diff\n(.*?)^```/gms)].flatMap(
    ([, trecho = '']) => {
      // Only the first place names the file; in the others the heading line is dropped along with
      // the rest of it.
      const lugares = trecho.split(/^@@ /m).slice(1)
      const arquivo = lugares[0]!.slice(0, lugares[0]!.indexOf(' @@'))
      return lugares.map(lugar => {
        const linhas = lugar.trimEnd().split('\n').slice(1)
        return { arquivo, antes: semAMarca(linhas, '+'), depois: semAMarca(linhas, '-') }
      })
    },
  )

async function copiaCom(mudancas: ReturnType<typeof mudancasDoGuia>): Promise<string> {
  const copia = mkdtempSync(join(tmpdir(), 'guia-'))
  onTestFinished(() => rmSync(copia, { recursive: true, force: true }))
  await Promise.all(O_PROJETO.map(nome => cp(nome, join(copia, nome), { recursive: true })))
  for (const nome of ['node_modules', '.cache']) symlinkSync(resolve(nome), join(copia, nome), 'junction')
  for (const { arquivo, antes, depois } of mudancas) {
    // Two pieces mean one occurrence. A text that is absent gives one piece and a repeated one
    // gives three, and both stop here, before the write.
    const emVolta = readFileSync(join(copia, arquivo), 'utf8').split(antes)
    expect(emVolta, `em ${arquivo}, uma só vez: ${antes}`).toHaveLength(2)
    writeFileSync(join(copia, arquivo), emVolta.join(depois))
  }
  return copia
}

test('quem segue o guia da primeira mudança, como está escrito, chega ao fim', async () => {
  const copia = await copiaCom(mudancasDoGuia())
  const [tipos, testes] = await Promise.all([
    rodar('tsc', ['--noEmit'], {}, copia),
    rodar('vitest', ['run', 'src/convencoes/regua/chaves.test.ts'], {}, copia),
  ])
  expect(tipos.texto).toBe('')
  expect(testes.codigo, testes.texto).toBe(0)
})

test('um prêmio a mais na lista do que a folha paga não compila sem o valor dele e a linha do contracheque', async () => {
  const [antes, depois] = ["'insalubridade'] as const", "'insalubridade', 'assiduidade'] as const"]
  const copia = await copiaCom([{ arquivo: 'src/folha/calculo/ganhosDaConta.ts', antes, depois }])
  const files = ['src/folha/calculo/ganhos.ts', 'src/folha/contracheques/linhasDoDemonstrativo.ts']
  writeFileSync(join(copia, 'so-estes.json'), JSON.stringify({ extends: './tsconfig.json', include: [], files }))
  const { texto } = await rodar('tsc', ['--pretty', 'false', '-p', 'so-estes.json'], {}, copia)
  // This run is meant to fail: without colours each error starts with its path and "(", which is
  // what the pattern catches.
  const comFalta = [...texto.matchAll(/^(\S+)\(.*'assiduidade' is missing/gm)].map(([, arquivo]) => arquivo)
  expect(comFalta, texto).toEqual(expect.arrayContaining(files))
})
