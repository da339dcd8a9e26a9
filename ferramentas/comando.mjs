import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'

process.chdir(dirname(dirname(fileURLToPath(import.meta.url))))

const pacotesDe = trava => (existsSync(trava) ? JSON.parse(readFileSync(trava, 'utf8')).packages : {})

/** Compara o que o projeto pede com o que o npm anotou que instalou; pacotes opcionais são os de outros sistemas. */
function faltamPacotes() {
  const instalados = pacotesDe('node_modules/.package-lock.json')
  return Object.entries(pacotesDe('package-lock.json')).some(
    ([nome, { version, optional }]) => nome && !optional && instalados[nome]?.version !== version,
  )
}

if (faltamPacotes()) {
  console.log('Instalando o que falta…')
  const { status } = spawnSync('npm', ['install', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (status) process.exit(status)
}

const [comando] = process.argv.splice(2, 1)
const { register } = await import('tsx/esm/api')
register()
// Antes do comando: o relógio do negócio fica dito quando as regras se carregam.
await import('./base/ajustesEmComum.ts')
await import(`./${comando}.ts`)
