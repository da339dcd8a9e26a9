import { decodificar } from '@nuvem/comum/valores'
import { type Acompanhamento, emFatias } from '@/data/trabalho/emFatias'
import type { MemoriaPorPessoa } from '@/ponto/frequencia/memoriaPorPessoa'
import { calcularMes, foraDoMes, type LinhaDoMes, type MesCalculado, separar } from '../calculo/calcularMes'
import type { ContextoDaFolha } from '../calculo/contexto'
import { type ContaDaParte, comAFicha, type ParteDoMes, repartirMes } from '../calculo/partesDoMes'
import { entradasDaPessoa } from '../calculo/pessoaDaPrevia'

/** Com menos, levar os registros a outro trabalhador custa mais do que a conta. */
const PESSOAS_POR_TRABALHADOR = 300
const MAXIMO_DE_TRABALHADORES = 4

interface OpcoesDaTela extends Acompanhamento {
  memoria: MemoriaPorPessoa<LinhaDoMes>
  sinal: AbortSignal
  /** O mês só com as primeiras pessoas, na ordem da lista, à medida que a conta delas acaba. */
  aoTerAsPrimeiras: (mes: MesCalculado) => void
}

/** Falhar não é um erro: a conta de quem faltar se faz na página. */
function contarAParte(parte: ParteDoMes, sinal: AbortSignal, aoReceber: (contas: ContaDaParte[]) => void) {
  const trabalhador = new Worker(new URL('./trabalhadorDaPrevia.ts', import.meta.url), { type: 'module' })
  return new Promise<void>(acabou => {
    sinal.addEventListener('abort', () => acabou(), { once: true })
    trabalhador.onerror = ({ message }) => {
      console.warn('[prévia] um trabalhador parou:', message)
      acabou()
    }
    trabalhador.onmessage = ({ data }: MessageEvent<ContaDaParte[] | null>) => (data ? aoReceber(data) : acabou())
    trabalhador.postMessage(parte)
  }).finally(() => trabalhador.terminate())
}

/** A folha de todos, com a conta de milhares repartida pelos núcleos do aparelho. */
export async function calcularMesNaTela(contexto: ContextoDaFolha, opcoes: OpcoesDaTela): Promise<MesCalculado> {
  const { memoria, sinal, aoAvancar, aoTerAsPrimeiras } = opcoes
  const entradas = entradasDaPessoa(contexto)
  const quemConta = contexto.funcionarios.filter(func => !foraDoMes(contexto, func))
  const porFazer = new Map(
    quemConta.flatMap(func => (memoria.vale(func.id, entradas(func)) ? [] : [[func.id, func] as const])),
  )
  const trabalhadores = Math.min(
    MAXIMO_DE_TRABALHADORES,
    Math.max(1, navigator.hardwareConcurrency - 1),
    Math.floor(porFazer.size / PESSOAS_POR_TRABALHADOR),
  )
  if (!trabalhadores || typeof Worker === 'undefined') return calcularMes(contexto, opcoes)

  const total = quemConta.length
  let mostradas = 0
  function receber(contas: ContaDaParte[]) {
    for (const conta of decodificar<ContaDaParte[]>(contas)) {
      const func = porFazer.get(conta.id)!
      memoria(conta.id, entradas(func), () => comAFicha(conta, func))
      porFazer.delete(conta.id)
    }
    aoAvancar?.({ feitos: total - porFazer.size, total })
    const falta = quemConta.findIndex(({ id }) => porFazer.has(id))
    // Desenhar a lista a cada entrega custaria mais do que a conta: só quando ela dobra.
    if (falta < Math.max(1, 2 * mostradas)) return
    mostradas = falta
    const daMemoria = quemConta.slice(0, falta).map(func => memoria(func.id, entradas(func), () => null))
    aoTerAsPrimeiras(separar(daMemoria))
  }
  aoAvancar?.({ feitos: total - porFazer.size, total })
  const partes = repartirMes({ ...contexto, funcionarios: [...porFazer.values()] }, trabalhadores)
  const pedidas = await emFatias(partes, parte => ({ acabou: contarAParte(parte, sinal, receber) }), { sinal })
  await Promise.all(pedidas.map(({ acabou }) => acabou))
  return calcularMes(contexto, { memoria, sinal })
}
