import { expect, onTestFinished, test } from 'vitest'
import { abrirCasa } from '@/acontecimentos/paraTestes'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { hoje, horaDoInstante } from '@/data/calendario/fuso'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { descanso } from '@/data/trabalho/emFatias'
import { MUNDO, type Mundo } from './mundos'

/*
 * Uma simulação vive ao acaso uma empresa comum, guarda à parte a verdade do que aconteceu, deixa que alguém do escritório faça só o que
 * as telas propõem, e no fim compara. `npm test` vive uma empresa pequena; para viver inteiras, tantas sementes seguidas:
 *
 *   SEMENTE=1 QUANTAS=20 npx vitest run src/simulacoes/<nome>.test.ts      com CONTA=1, diz cada achado
 */
const { SEMENTE, QUANTAS, CONTA } = process.env

descanso.ms = 0

/** Cada resposta do sistema é uma destas. `erradas` são as que ninguém na tela podia saber que o eram. */
const RESPOSTAS = ['certas', 'abertas', 'erradas', 'acusacoes'] as const
export type Resposta = (typeof RESPOSTAS)[number]

interface Conta {
  quantas: Record<Resposta, number>
  centavosErrados: number
}

function criarBalanco() {
  const assuntos = new Map<string, Conta>()
  const achados: string[] = []
  return {
    assuntos,
    achados,
    /** `oQue` diz de quem, em que dia e o que devia ser: é por ele que se acha o que consertar. */
    anotar(assunto: string, resposta: Resposta, oQue = '', centavos = 0) {
      const conta = assuntos.get(assunto) ?? {
        quantas: { certas: 0, abertas: 0, erradas: 0, acusacoes: 0 },
        centavosErrados: 0,
      }
      assuntos.set(assunto, conta)
      conta.quantas[resposta]++
      conta.centavosErrados += Math.abs(centavos)
      if (resposta !== 'certas') achados.push(`${resposta === 'abertas' ? '?' : '✗'} ${assunto}, ${resposta}: ${oQue}`)
    },
  }
}
export type Balanco = ReturnType<typeof criarBalanco>

export interface Vida {
  sorte: Sorteio
  casa: Awaited<ReturnType<typeof abrirCasa>>
  balanco: Balanco
  /** Em `npm test` vive-se pouco: poucas pessoas, um mês ou dois. */
  inteira: boolean
}

export type Marcar = (dia: Dia, hora: string, fazer: () => Promise<unknown>) => void

type ComRelogio = Pick<Vida['casa'], 'em' | 'pagina'>

/** Com o relógio a saltar horas, a sessão que se estava a renovar pareceria nova: renova-se outra vez. */
export async function saltarPara({ em, pagina }: ComRelogio, dia: Dia, hora: string) {
  em(dia, hora)
  for (let vez = 0; vez < 2; vez++) await pagina.nuvem.autenticacao.token(true)
}

/** O que está para acontecer, por ordem. O relógio nunca recua: quem se atrasa faz-se à hora a que se chegou. */
export function criarAgenda(casa: ComRelogio) {
  const porFazer: { quando: string; fazer: () => Promise<unknown> }[] = []
  const marcar: Marcar = (dia, hora, fazer) => {
    const quando = `${dia} ${hora}`
    const onde = porFazer.findIndex(um => um.quando > quando)
    porFazer.splice(onde < 0 ? porFazer.length : onde, 0, { quando, fazer })
  }
  return {
    marcar,
    async viverTudo() {
      while (porFazer.length) {
        const { quando, fazer } = porFazer.shift()!
        if (quando > `${hoje()} ${horaDoInstante(Date.now())}`)
          await saltarPara(casa, quando.slice(0, 10), quando.slice(11))
        await fazer()
      }
    },
  }
}

interface Simulacao {
  nome: string
  comeca: Dia
  viver(vida: Vida): Promise<void>
  /** A parte das respostas que pode sair errada, onde ninguém podia saber melhor. */
  toleradas?: number
  /** Os que MUNDO pode escolher aqui. */
  mundos?: readonly Mundo[]
  /** Só há o que viver num deles. */
  semComum?: boolean
  ajustes?: Parameters<typeof abrirCasa>[2]
}

const dizer = (texto: string) => process.stdout.write(`${texto}\n`)

function tabela(nome: string, semanas: number, balancos: readonly Balanco[]): string {
  const somas = new Map<string, Conta>()
  for (const { assuntos } of balancos)
    for (const [assunto, { quantas, centavosErrados }] of assuntos) {
      const soma = somas.get(assunto)
      if (!soma) somas.set(assunto, { quantas: { ...quantas }, centavosErrados })
      else {
        for (const resposta of RESPOSTAS) soma.quantas[resposta] += quantas[resposta]
        soma.centavosErrados += centavosErrados
      }
    }
  const acusacoes = [...somas.values()].reduce((soma, { quantas }) => soma + quantas.acusacoes, 0)
  return [
    `\n${nome}: ${balancos.length} sementes, ${semanas} semanas, ${(acusacoes / Math.max(1, semanas)).toFixed(2)} acusações sem razão por semana`,
    ...[...somas].map(
      ([assunto, { quantas, centavosErrados }]) =>
        `  ${assunto.padEnd(28)} ${RESPOSTAS.map(resposta => `${resposta} ${quantas[resposta]}`).join(' · ')}${centavosErrados ? ` · ${formatarCentavos(centavosErrados)} errados` : ''}`,
    ),
  ].join('\n')
}

/** A simulação de um arquivo de testes. */
export function simular({ mundos = [], semComum = false, ...simulacao }: Simulacao): void {
  const { comeca, viver, ajustes } = simulacao
  const comum = MUNDO === 'comum'
  if (!comum && !mundos.includes(MUNDO))
    throw new Error(`Em "${simulacao.nome}" não há o mundo "${MUNDO}"; há: ${['comum', ...mundos].join(', ')}.`)
  const [nome, toleradas] = comum ? [simulacao.nome, simulacao.toleradas ?? 0] : [`${simulacao.nome}, ${MUNDO}`, 1]
  const primeira = Number(SEMENTE ?? 1)
  const balancos: Balanco[] = []
  let semanas = 0
  for (let semente = primeira; semente < primeira + Number(QUANTAS ?? 1); semente++)
    test.skipIf(comum && semComum)(`${nome}, semente ${semente}`, { timeout: 3_600_000 }, async () => {
      const casa = await abrirCasa(comeca, 'Admin', ajustes, onTestFinished)
      const balanco = criarBalanco()
      const sorte = criarSorteio(`${nome} ${semente}`)
      await viver({ casa, balanco, sorte, inteira: !!QUANTAS })
      balancos.push(balanco)
      semanas += Math.round(diasEntre(comeca, hoje())! / 7)
      if (CONTA) for (const achado of balanco.achados) dizer(`  ${achado}`)
      if (QUANTAS) dizer(tabela(nome, semanas, balancos))
      const respostas = [...balanco.assuntos.values()].reduce(
        (soma, { quantas }) => soma + RESPOSTAS.reduce((n, qual) => n + quantas[qual], 0),
        0,
      )
      const mal = balanco.achados.filter(achado => achado.startsWith('✗'))
      expect(respostas).toBeGreaterThan(0)
      expect(mal.length > toleradas * respostas ? mal : []).toEqual([])
    })
}
