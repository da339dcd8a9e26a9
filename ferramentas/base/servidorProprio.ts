import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, existsSync, mkdirSync, mkdtempSync, renameSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { decodificar } from '@nuvem/comum/valores'
import type { Lote } from '@nuvem/servidor/banco'
import type { Servidor } from '@nuvem/servidor/servidor'
import { diaNoFuso, limitesDoPeriodo } from '@/data/calendario/fuso'
import { construirAParte } from './construir'
import { instanteDe } from './momento'
import { encerrar } from './processos'

/** Os mesmos métodos, chamados de outro processo: só passam dados, e um instante vai como `Date`. */
type DeLonge<T> = T extends (...argumentos: never) => Promise<unknown>
  ? T
  : T extends (...argumentos: infer A) => infer R
    ? (...argumentos: A) => Promise<R>
    : { [Nome in keyof T]: DeLonge<T[Nome]> }

export interface ServidorProprio {
  endereco: string
  /** A pasta dos dados, onde estão as entradas da demonstração. */
  dados: string
  /** O que o código do servidor tem à mão, sem regras de acesso: `casa.banco.gravar(…)`, `casa.contas.criar(…)`. */
  casa: DeLonge<Servidor>
  /** Muitas escritas num commit só, sem disparar gatilhos. */
  semear: (lote: Lote) => Promise<unknown>
  /** Os milissegundos que o relógio do servidor marca. */
  agora: () => number
  comRelogioAcertado: () => boolean
  acertarRelogio: (momento: string) => Promise<void>
  /** Mata o processo sem aviso e abre outro, na mesma porta e com os mesmos dados, como se um minuto tivesse passado. */
  matarEReabrir: () => Promise<void>
  /** O que o servidor escreveu até aqui. */
  registro: () => string
  fechar: () => Promise<void>
}

export interface OpcoesDoServidor {
  /** "2026-11-30 18:00", em São Paulo: o relógio parte daí, e a demonstração é a desse dia. */
  agora?: string | undefined
  variaveis?: Readonly<Record<string, string>>
  /** Uma construção já feita; sem ela, constroem-se as fontes de agora. */
  construcao?: string | undefined
}

interface Resposta {
  id: number
  valor?: unknown
  erro?: string
}
type Comandar = (caminho: readonly string[], argumentos: readonly unknown[]) => Promise<unknown>

function comandosPara(filho: ChildProcess): Comandar {
  let ultimo = 0
  const esperando = new Map<number, (resposta: Resposta) => void>()
  filho.on('message', (resposta: Resposta) => esperando.get(resposta.id)?.(resposta))
  return (caminho, argumentos) =>
    new Promise((pronto, falhou) => {
      const id = ++ultimo
      esperando.set(id, ({ valor, erro }) => (erro ? falhou(new Error(erro)) : pronto(decodificar(valor))))
      filho.send({ id, caminho, argumentos }, erro => erro && falhou(erro))
    })
}

const deLonge = (comandar: Comandar, caminho: readonly string[]): unknown =>
  new Proxy(() => {}, {
    get: (_, nome) => (typeof nome === 'string' && nome !== 'then' ? deLonge(comandar, [...caminho, nome]) : undefined),
    apply: (_, __, argumentos) => comandar(caminho, argumentos),
  })

async function abrirProcesso(construcao: string, dados: string, deslocamento: number, variaveis = {}) {
  const principal = join(construcao, 'servidor', 'principal.js')
  const filho = fork('ferramentas/base/servidorComandado.mjs', [principal, String(deslocamento)], {
    env: {
      ...process.env,
      PORT: '0',
      DADOS: dados,
      PAGINA: join(construcao, 'pagina'),
      DATABASE_URL: '',
      ...variaveis,
    },
    // As linhas de trabalho que o servidor abre também passam por aqui.
    execArgv: ['--import', pathToFileURL('ferramentas/base/relogio.mjs').href],
    serialization: 'advanced',
    silent: true,
  })
  let escrito = ''
  for (const canal of [filho.stdout, filho.stderr])
    canal?.setEncoding('utf8').on('data', parte => {
      escrito += parte
    })
  const { endereco } = await new Promise<{ endereco: string }>((pronto, falhou) =>
    filho.once('message', pronto).once('close', () => falhou(new Error(`O servidor não abriu.\n${escrito}`))),
  )
  return { filho, endereco, comandar: comandosPara(filho), registro: () => escrito }
}

/** A demonstração nasce um pouco antes: o que se gravar nela é sempre mais novo que os exemplos. */
const ANTECEDENCIA_MS = 120_000

function deslocamentoAoSemear(agora: string): number {
  const dia = diaNoFuso(instanteDe(agora))
  const meiaNoite = Date.parse(limitesDoPeriodo({ de: dia, ate: dia }).de)
  return Math.max(instanteDe(agora) - ANTECEDENCIA_MS, meiaNoite) - Date.now()
}

/** Semear leva segundos e copiar, milésimos: cada construção guarda a pasta de dados de cada momento já pedido. */
export async function modeloDosDados(construcao: string, agora?: string): Promise<string> {
  const modelo = join(construcao, 'modelos', agora ? String(instanteDe(agora)) : diaNoFuso(Date.now()))
  if (existsSync(modelo)) return modelo
  const novo = `${modelo}.${process.pid}`
  mkdirSync(novo, { recursive: true })
  try {
    await encerrar((await abrirProcesso(construcao, novo, agora ? deslocamentoAoSemear(agora) : 0)).filho)
    renameSync(novo, modelo)
  } catch (erro) {
    // Outro processo pode ter chegado antes.
    if (!existsSync(modelo)) throw erro
  } finally {
    rmSync(novo, { recursive: true, force: true })
  }
  return modelo
}

/** Um servidor só de quem o pede, com a demonstração: porta livre e dados próprios, que somem quando ele fecha. */
export async function abrirServidorProprio(opcoes: OpcoesDoServidor = {}): Promise<ServidorProprio> {
  const construcao = resolve(opcoes.construcao ?? (await construirAParte()))
  const modelo = await modeloDosDados(construcao, opcoes.agora)
  const dados = mkdtempSync(join(tmpdir(), 'tarvo-control-'))
  const apagar = () => rmSync(dados, { recursive: true, force: true })
  process.once('exit', apagar)
  cpSync(modelo, dados, { recursive: true })
  let deslocamento = opcoes.agora ? instanteDe(opcoes.agora) - Date.now() : 0
  let processo = await abrirProcesso(construcao, dados, deslocamento, opcoes.variaveis)
  const { endereco } = processo
  const comandar: Comandar = (caminho, argumentos) => processo.comandar(caminho, argumentos)
  return {
    endereco,
    dados,
    registro: () => processo.registro(),
    casa: deLonge(comandar, ['casa']) as ServidorProprio['casa'],
    semear: ({ escritas }) => comandar(['semear'], [escritas]),
    agora: () => Date.now() + deslocamento,
    comRelogioAcertado: () => deslocamento !== 0,
    async acertarRelogio(momento) {
      deslocamento = instanteDe(momento) - Date.now()
      await comandar(['deslocarRelogio'], [deslocamento])
    },
    async matarEReabrir() {
      processo.filho.kill('SIGKILL')
      await once(processo.filho, 'exit')
      deslocamento += 60_000
      const variaveis = { ...opcoes.variaveis, PORT: new URL(endereco).port }
      processo = await abrirProcesso(construcao, dados, deslocamento, variaveis)
    },
    async fechar() {
      await encerrar(processo.filho)
      process.off('exit', apagar)
      apagar()
    },
  }
}
