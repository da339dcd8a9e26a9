/*
 * Times two openings of the platform in a throwaway folder, the first from nothing and the second
 * over what the first left behind, and returns both in seconds with their limits.
 */
import { rmSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { construir } from '@ferramentas/base/construir'
import { abrirServidorProprio, modeloDosDados, Programa } from '@ferramentas/base/servidorProprio'
import { cronometrar, type Medir } from '@ferramentas/medidas/medida'

export const medir: Medir = async () => {
  // The process id keeps two measurements running at once out of each other's folder.
  const pasta = resolve('.cache', `abertura.${process.pid}`)
  const construcao = join(pasta, 'construcao')
  const abrir = async () => {
    await construir(construcao)
    await modeloDosDados(construcao)
  }
  try {
    const primeira = await cronometrar(abrir)
    const outra = await cronometrar(async () => {
      await abrir()
      const programa = new Programa(construcao)
      await (await abrirServidorProprio({ programa })).fechar()
      await programa.encerrar()
    })
    return [
      { nome: 's da primeira abertura, com a construção e a demonstração', valor: primeira / 1000, limite: 60 },
      { nome: 's de cada abertura seguinte', valor: outra / 1000, limite: 5 },
    ]
  } finally {
    // Runs on failure too; `force` lets a folder that was never created pass.
    rmSync(pasta, { recursive: true, force: true })
  }
}
