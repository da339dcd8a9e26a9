import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as esperar } from 'node:timers/promises'
import { deserialize, serialize } from 'node:v8'
import { codificar, type DadosCrus, decodificar } from '@nuvem/comum/valores'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { DocumentoDeExemplo } from '@/data/demonstracao/partes'
import { gerarDemonstracao } from '@/plataforma/servidor/demonstracao/gerar'
import { CONSTRUCOES, resumoDasFontes } from './construir'

/** Muito mais do que se leva a gerar um dia: quem o prometeu morreu. */
const PROMESSA_MS = 180_000

const comDados =
  (mudar: (dados: unknown) => unknown) =>
  (documento: DocumentoDeExemplo): DocumentoDeExemplo => ({ ...documento, dados: mudar(documento.dados) as DadosCrus })

const gerar = async (hoje: Dia) => [...(await gerarDemonstracao(hoje)).values()].flat()

/** Gerar um dia leva segundos: gera-se uma vez por estado das fontes, e os testes e as medidas que o querem leem-no do disco. */
export async function demonstracaoDe(hoje: Dia): Promise<DocumentoDeExemplo[]> {
  // Os exemplos do próprio dia dependem da hora.
  if (hoje === diaNoFuso(Date.now())) return gerar(hoje)
  const pasta = join(CONSTRUCOES, `exemplos.${resumoDasFontes()}`)
  const pronta = join(pasta, hoje)
  const promessa = `${pronta}.fazendo`
  mkdirSync(pasta, { recursive: true })
  utimesSync(pasta, new Date(), new Date())
  while (!existsSync(pronta)) {
    try {
      writeFileSync(promessa, '', { flag: 'wx' })
    } catch {
      const desde = statSync(promessa, { throwIfNoEntry: false })?.mtimeMs
      if (desde && performance.timeOrigin + performance.now() - desde > PROMESSA_MS) rmSync(promessa, { force: true })
      await esperar(200)
      continue
    }
    try {
      writeFileSync(`${promessa}.novo`, serialize((await gerar(hoje)).map(comDados(codificar))))
      renameSync(`${promessa}.novo`, pronta)
    } finally {
      rmSync(promessa, { force: true })
    }
  }
  return deserialize(readFileSync(pronta)).map(comDados(decodificar))
}
