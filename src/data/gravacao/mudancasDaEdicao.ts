import {
  type CampoVisto,
  type ComValeDesde,
  ehSimples,
  type ValeDesde,
  type ValorAnterior,
} from '@nuvem/comum/anteriores'
import { iguais, valorNoCampo } from '@nuvem/comum/consulta'
import { codificar, ehMapa, MarcaDeEscrita, soOQueDiz } from '@nuvem/comum/valores'
import { ehRecusa } from '@/sessao/erros/frases'
import { somarDias } from '../calendario/dias'
import { diaBr } from '../calendario/textos'
import { agruparPor } from '../empresa/agruparPor'
import { rotuloDoCampo } from '../trilha/campos'
import { ehApagar, semIndefinidos } from './dados'
import { juntarEdicoes } from './juntarEdicoes'

const APAGAR = new MarcaDeEscrita({ $m: 'apagar' })
/** O que vai inteiro só vale se lá ainda estiver o que se leu: senão a gravação é recusada, e `ehTrocaVencida` o diz. */
export const trocar = (de: unknown, por: unknown) =>
  new MarcaDeEscrita({ $m: 'trocar', de: codificar(de ?? null), v: codificar(por) })

type Campos = Record<string, unknown>

/** Os dois mudaram uma lista que só se grava inteira: gravar a desta pessoa apagaria o que a outra fez. */
export class EdicaoRecusada extends Error {
  constructor(
    campo: string,
    frase = `Outra pessoa mudou "${rotuloDoCampo(campo)}" enquanto você editava, e nada foi gravado. Abra de novo, confira como ficou e repita a sua mudança.`,
  ) {
    super(frase)
  }
}

/** Para quem conta as falhas com a sua própria frase: nesta, a pessoa precisa saber o que houve. */
export const motivoDaRecusa = (erro: unknown): string | undefined =>
  erro instanceof EdicaoRecusada || ehRecusa(erro) ? erro.message : undefined

const dizOMesmo = (a: unknown, b: unknown): boolean => iguais(soOQueDiz(a), soOQueDiz(b))

function juntarInteiro(campo: string, antes: unknown, agora: unknown, guardado: unknown, lido: unknown): unknown {
  if (!dizOMesmo(antes, lido))
    juntarEdicoes(antes, agora, lido, () => {
      throw new EdicaoRecusada(campo)
    })
  return juntarEdicoes(antes, agora, guardado)
}

/** Um nome com ponto não se alcança por dentro do mapa. */
const cabeNumCaminho = (...mapas: Campos[]) => !mapas.some(mapa => Object.keys(mapa).some(nome => nome.includes('.')))

interface Versoes {
  antes: Campos
  agora: Campos
  guardado: Campos
  lido: Campos
}

function mudancasEm(onde: string, campos: Iterable<string>, versoes: Versoes): [string, unknown][] {
  const { antes, agora, guardado, lido } = versoes
  return [...new Set(campos)].flatMap((nome): [string, unknown][] => {
    const campo = onde + nome
    const era = antes[nome]
    const meu = agora[nome]
    const dele = guardado[nome]
    if (iguais(era, meu) || iguais(meu, dele)) return []
    if (meu === undefined || ehApagar(meu)) {
      if (Array.isArray(dele)) juntarInteiro(campo, era, null, dele, lido[nome])
      return dele === undefined ? [] : [[campo, APAGAR]]
    }
    if (meu instanceof MarcaDeEscrita) return [[campo, meu]]
    if (ehMapa(meu) && ehMapa(dele)) {
      const de = ehMapa(era) ? era : {}
      const como = ehMapa(lido[nome]) ? lido[nome] : {}
      if (cabeNumCaminho(de, meu))
        return mudancasEm(`${campo}.`, Object.keys({ ...de, ...meu }), {
          antes: de,
          agora: meu,
          guardado: dele,
          lido: como,
        })
      return [[campo, juntarInteiro(campo, de, meu, dele, como)]]
    }
    if (!Array.isArray(meu) && !Array.isArray(dele)) return [[campo, meu]]
    return [[campo, trocar(dele, juntarInteiro(campo, era, meu, dele, lido[nome]))]]
  })
}

/** Um colega fez a mesma mudança a valer de outro dia: sem nada diferente para gravar, a data desta pessoa perder-se-ia calada. */
function conferirAData(valeDesde: ValeDesde, { antes, agora, guardado }: Versoes) {
  const anteriores = (guardado.anteriores ?? []) as readonly ValorAnterior[]
  for (const [campo, doCampo] of agruparPor(anteriores, anterior => anterior.campo)) {
    if (!Object.hasOwn(agora, campo.split('.')[0]!)) continue
    const [era, meu, dele] = [antes, agora, guardado].map(dados => valorNoCampo({ id: '', dados }, campo))
    if (dizOMesmo(era, meu) || !dizOMesmo(meu, dele)) continue
    const fim = doCampo.findLast(({ valor }) => dizOMesmo(valor, era))?.ate
    const desde = fim && somarDias(fim, 1)
    // O que vale por meses inteiros guarda-se desde o dia 1º.
    if (!desde || desde === valeDesde || desde === `${valeDesde.slice(0, 7)}-01`) continue
    throw new EdicaoRecusada(
      campo,
      `Outra pessoa já fez esta mudança em "${rotuloDoCampo(campo)}" enquanto você editava, a valer de ${diaBr(desde)}, e nada foi gravado. Se a data certa é outra, desfaça a mudança com a data dela e grave-a de novo.`,
    )
  }
}

/** Os campos que uma mudança com data leva, como estavam para quem os mudou. */
export const comoSeViam = (mudancas: object, vistos: object): CampoVisto[] =>
  Object.keys(mudancas).flatMap(campo => {
    const valor = valorNoCampo({ id: '', dados: vistos as Campos }, campo)
    return campo !== 'valeDesde' && ehSimples(valor) ? { campo, valor } : []
  })

/**
 * Os campos de `agora` que esta pessoa mudou, prontos para `updateItem`: de um mapa, só as partes mudadas. A data de que valem
 * vai com eles, ainda que seja a da gravação anterior.
 */
export function mudancasDaEdicao(antes: object, agora: object, guardado: object, lido = guardado): Campos {
  const { valeDesde, ...campos } = agora as ComValeDesde<object>
  const versoes = {
    antes: semIndefinidos(antes),
    agora: semIndefinidos(campos),
    guardado: semIndefinidos(guardado),
    lido: semIndefinidos(lido),
  }
  if (valeDesde) conferirAData(valeDesde, versoes)
  const mudancas = mudancasEm('', Object.keys(campos), versoes)
  return Object.fromEntries(valeDesde && mudancas.length ? [...mudancas, ['valeDesde', valeDesde]] : mudancas)
}

/** O registro com as duas edições, para quem confere ou calcula antes de gravar; recusa as mesmas listas. */
export const juntarOuRecusar = <T extends object>(antes: T, agora: T, guardado: T): T =>
  semIndefinidos(
    Object.fromEntries(
      Object.keys({ ...agora, ...guardado }).map(campo => {
        const [era, meu, dele] = [antes, agora, guardado].map(registro => (registro as Campos)[campo])
        return [campo, juntarInteiro(campo, era, meu, dele, dele)]
      }),
    ),
  ) as T
