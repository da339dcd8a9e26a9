import type { ContaGuardada, LugarDaConta } from '@nuvem/cliente/disco'
import { horaVaga } from '@nuvem/cliente/tarefas'
import { origemDoRegistro } from '@/data/leituras/ganchos'
import { emFatias } from '@/data/trabalho/emFatias'
import { BatidasPorAbrir } from '@/escalas/batidas/batidasReunidas'
import type { MemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { lerAtorAtual } from '@/sessao/atual'
import { versaoDaPagina } from '@/shell/sessao/versao'
import type { LinhaDoMes } from '../calculo/calcularMes'
import type { ContextoDaFolha } from '../calculo/contexto'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import type { RegistroDe } from '../calculo/registrosDaFolha'
import type { CheckupDoMes } from './checkupDoMes'
import { nucleoDeQuemEntrou } from './nucleoDeQuemEntrou'
import { lugarDasPrimeiras, primeirasLinhas } from './primeirasDeAntes'
import { type Campos, comOQueEComum, soOQueMuda } from './soOQueMuda'
import type { Previa } from './tipos'

type DeQuem = 'da pessoa' | 'de todos' | 'só das conferências'

/** Na conta de uma pessoa entram os registros dela, e os de todos: também os que mudam só a de algumas. */
const DE_QUEM: Record<keyof RegistroDe, DeQuem> = {
  funcionarios: 'da pessoa',
  escalas: 'da pessoa',
  zeradas: 'da pessoa',
  motivos: 'da pessoa',
  diarias: 'da pessoa',
  lancamentos: 'da pessoa',
  recorrentes: 'da pessoa',
  rescisoes: 'da pessoa',
  coberturas: 'só das conferências',
  liberacoes: 'só das conferências',
  rescisoesCanceladas: 'só das conferências',
  config: 'de todos',
  empresas: 'de todos',
  postos: 'de todos',
  contratos: 'de todos',
  riscos: 'de todos',
  adiantamentos: 'de todos',
  linhasDosAdiantamentos: 'de todos',
  fechadas: 'de todos',
  linhasDoMes: 'de todos',
  linhasDoMesAnterior: 'de todos',
  pagasComAsDesteMes: 'de todos',
  decimos: 'de todos',
  saldosDoDecimo: 'de todos',
  cobrancasDoDecimo: 'de todos',
  linhasDoDecimo: 'de todos',
  complementares: 'de todos',
  linhasDasComplementares: 'de todos',
  complementaresDoMes: 'de todos',
  linhasDasComplementaresDoMes: 'de todos',
  sindicatos: 'de todos',
  instrumentos: 'de todos',
  pedidosDeVale: 'de todos',
  contasDosPedidos: 'de todos',
}

interface DoQueSeFez {
  deTodos: string
  /** Sem quem tem algo que ainda não chegou ao servidor. */
  daPessoa: ReadonlyMap<string, string>
  /** O que só as conferências leem. Nulo quando algo ainda não chegou ao servidor. */
  dasConferencias: string | null
}

type Registro = { id: string; funcionarioId?: string }

/**
 * Tudo de que saem as contas do mês, por extenso: duas iguais dão as mesmas contas, em qualquer dia. Nula quando não se
 * sabe dizer.
 */
function doQueSeFez(contexto: ContextoDaFolha): DoQueSeFez | null {
  const { pedido, registros, ponto, baseLegal, apuradoAte } = contexto
  const versao = versaoDaPagina()
  if (!versao || !(ponto.pontos instanceof BatidasPorAbrir)) return null
  const deTodos: unknown[] = [versao, pedido, apuradoAte, baseLegal, registros.biblioteca]
  const dasConferencias: unknown[] = []
  const daPessoa = new Map<string, string>()
  const semOrigem = new Set<string>()

  function anotar(nome: string, lista: readonly Registro[], deQuem: DeQuem): boolean {
    const acessos = new Set<string>()
    const comuns: string[] = []
    for (const registro of lista) {
      const origem = origemDoRegistro(registro)
      const dono = deQuem === 'da pessoa' && (registro.funcionarioId ?? registro.id)
      if (origem) acessos.add(origem.acesso)
      const marca = `${nome} ${registro.id} ${origem?.versao}`
      if (dono && origem) daPessoa.set(dono, `${daPessoa.get(dono) ?? ''}${marca}\n`)
      else if (dono) semOrigem.add(dono)
      else if (origem) comuns.push(marca)
      else return false
    }
    const notas = deQuem === 'só das conferências' ? dasConferencias : deTodos
    notas.push(nome, [...acessos].filter(Boolean), comuns)
    return acessos.size < 2
  }

  const anotarDaFolha = ([nome, deQuem]: [string, DeQuem]) =>
    anotar(nome, registros[nome as keyof RegistroDe] as readonly Registro[], deQuem)
  const { pontos, ...outrosDoPonto } = ponto
  const doPonto = Object.entries({ pontos: pontos.fechadas, ...outrosDoPonto })
  const daFolha = Object.entries(DE_QUEM)
  const soConferidas = daFolha.filter(([, deQuem]) => deQuem === 'só das conferências')
  const daConta = daFolha.filter(([, deQuem]) => deQuem !== 'só das conferências')
  if (!daConta.every(anotarDaFolha)) return null
  if (!doPonto.every(([nome, lista]) => anotar(nome, [...lista.values()].flat() as Registro[], 'da pessoa')))
    return null
  const conferenciasSabidas = soConferidas.every(anotarDaFolha) && !semOrigem.size
  for (const doServidor of [registros.efeitosNosVales, registros.contagens])
    for (const [id, delas] of Object.entries(doServidor ?? {}))
      daPessoa.set(id, `${daPessoa.get(id) ?? ''}${JSON.stringify(delas)}`)
  for (const id of semOrigem) daPessoa.delete(id)
  return {
    deTodos: JSON.stringify(deTodos),
    daPessoa,
    dasConferencias: conferenciasSabidas ? JSON.stringify(dasConferencias) : null,
  }
}

/** A ficha lê-se de novo, e é metade do que a conta ocupa. */
type SemFicha = Omit<PessoaDaPrevia, 'func'>

interface Guardada {
  feitaDe: string
  lista: 'pessoas' | 'saidas'
  /** Metade de cada conta é igual em quase todas. */
  muda: Campos
}

/** A parte com uma conta inteira, de que as outras só guardam o que muda. */
const COMUM = 'comum'
const CHECKUP = 'checkup'

interface CheckupGuardado {
  feitoDe: string
  checkup: CheckupDoMes
}

/** O checkup lê também quem não tem conta no mês. Nulo quando não se sabe dizer de que sai. */
function doQueSaiOCheckup({ dasConferencias, daPessoa }: DoQueSeFez, temConta: (id: string) => boolean): string | null {
  const semConta = [...daPessoa].filter(([id]) => !temConta(id))
  return dasConferencias && JSON.stringify([dasConferencias, semConta])
}

async function paraGuardar({ contexto, pessoas, saidas, checkup }: Previa): Promise<ContaGuardada | null> {
  const feitas = doQueSeFez(contexto)
  if (!feitas) return null
  const [primeira] = [...pessoas, ...saidas]
  if (!primeira) return null
  const { func: _, ...pessoa } = primeira
  const comum = { pessoa }
  const contas = Object.entries({ pessoas, saidas }).flatMap(([lista, delas]) => delas.map(dela => ({ lista, dela })))
  const emPartes = await emFatias(
    contas,
    ({ lista, dela: { func, ...pessoa } }) => {
      const feitaDe = feitas.daPessoa.get(func.id)
      return feitaDe ? [{ id: func.id, dados: { feitaDe, lista, muda: soOQueMuda({ pessoa }, comum) } }] : []
    },
    // Quem saiu da tela já está à espera da seguinte.
    { semPressa: true },
  )
  const partes = emPartes.flat()
  const comConta = new Set(partes.map(({ id }) => id))
  const feitoDe = doQueSaiOCheckup(feitas, id => comConta.has(id))
  const doMes = feitoDe ? [{ id: CHECKUP, dados: { feitoDe, checkup } satisfies CheckupGuardado }] : []
  return { feitaDe: feitas.deTodos, partes: [{ id: COMUM, dados: comum }, ...doMes, ...partes] }
}

const GUARDAR_DEPOIS_DE_MS = 5_000
/** São milhares de contas: as de quem mudou entretanto refazem-se depressa. */
const DESCANSO_MS = 5 * 60_000

/** As contas da última vez em que este aparelho abriu o mês: valem para quem não mudou desde então. */
export function criarContaNoAparelho() {
  const lidas = new Map<string, Promise<ContaGuardada | null>>()
  let porGuardar: (() => Promise<void>) | undefined
  let relogio: ReturnType<typeof setTimeout> | undefined

  function ler(lugar: LugarDaConta) {
    const chave = Object.values(lugar).join()
    const lida = lidas.get(chave) ?? nucleoDeQuemEntrou()?.lerConta(lugar) ?? Promise.resolve(null)
    lidas.set(chave, lida)
    return lida
  }

  async function guardarJa(): Promise<void> {
    const guardar = porGuardar
    porGuardar = undefined
    await guardar?.()
  }

  async function guardarEDescansar(): Promise<void> {
    await guardarJa()
    relogio &&= setTimeout(() => void guardarEDescansar(), DESCANSO_MS)
  }

  return {
    /** A chamar cedo: lê-se enquanto chegam os registros do mês. */
    ler,
    /** As contas de quem não mudou. O checkup, só se ninguém mudou. */
    async aproveitar(
      lugar: LugarDaConta,
      contexto: ContextoDaFolha,
      memoria: MemoriaPorPessoa<LinhaDoMes>,
    ): Promise<{ memoria: MemoriaPorPessoa<LinhaDoMes>; checkup?: CheckupDoMes | undefined }> {
      const guardada = await ler(lugar)
      const aindaVale = guardada && nucleoDeQuemEntrou()?.contasValem(lugar)
      const feitas = aindaVale && doQueSeFez(contexto)
      if (!feitas || feitas.deTodos !== guardada.feitaDe) return { memoria }
      const porId = new Map(guardada.partes.map(({ id, dados }) => [id, dados as unknown]))
      const comum = porId.get(COMUM) as Campos
      const doMes = porId.get(CHECKUP) as CheckupGuardado | undefined
      porId.delete(COMUM)
      porId.delete(CHECKUP)
      const contas = porId as Map<string, Guardada>
      const aindaE = (id: string, { feitaDe }: Guardada) => feitaDe === feitas.daPessoa.get(id)
      const deAntes = (id: string): LinhaDoMes | undefined => {
        const dela = contas.get(id)
        if (!dela || !aindaE(id, dela)) return undefined
        const { pessoa } = comOQueEComum(dela.muda, comum) as { pessoa: SemFicha }
        return { lista: dela.lista, pessoa: { ...pessoa, func: contexto.quadro.get(id)! } }
      }
      const ninguemMudou =
        doMes?.feitoDe === doQueSaiOCheckup(feitas, id => contas.has(id)) &&
        [...contas].every(([id, dela]) => aindaE(id, dela))
      return {
        memoria: (id, entradas, calcular) => memoria(id, entradas, () => deAntes(id) ?? calcular()),
        checkup: ninguemMudou ? doMes?.checkup : undefined,
      }
    },
    guardar(lugar: LugarDaConta, previa: Previa): void {
      const nucleo = nucleoDeQuemEntrou()
      const ator = lerAtorAtual()
      porGuardar = async () => {
        await horaVaga()
        const conta = await paraGuardar(previa)
        if (!conta || !ator || !nucleo) return
        await Promise.all([
          nucleo.guardarConta(lugarDasPrimeiras(lugar), primeirasLinhas(previa, ator)),
          nucleo.guardarConta(lugar, conta),
        ])
        // As que se leram já deram o que tinham a dar.
        lidas.set(Object.values(lugar).join(), Promise.resolve(null))
      }
      relogio ??= setTimeout(() => void guardarEDescansar(), GUARDAR_DEPOIS_DE_MS)
    },
    /** Quem sai da tela não espera pela vez de guardar. */
    parar(): void {
      clearTimeout(relogio)
      relogio = undefined
      void guardarJa()
    },
  }
}

export type ContaNoAparelho = ReturnType<typeof criarContaNoAparelho>
