import type { CampoHerdado, MudancaDeDocumento, OutroRegistro, Procura, RegraDaColecao } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Ator } from '@/sessao/permissoes/ator'
import { desdeQuandoEntrega, oQueValia } from './antesDeMudar'

/** O que se faz na rua é da empresa da pessoa ou do carro, e do cliente do posto; com um bem, de onde ele está. */
const DONOS: Readonly<Record<string, readonly string[]>> = {
  ativos: ['clienteId', 'postoBaseId'],
  funcionarios: ['empresaId'],
  postos: ['clienteId'],
  veiculos: ['empresaId'],
}

const donosAnterioresDe = (colecao: string): string => `${colecao}_donos_anteriores`

/** De quem era cada um, e até que instante. */
interface DonoDeAntes {
  registroId: string
  eram: DadosCrus
  ate: number
}

const guardarOsDeAntes = (colecao: string, campos: readonly string[]): RegraDaColecao<Ator> => ({
  le: () => false,
  escreve: () => false,
  historicoDe: {
    colecao,
    contar: ({ id, antes, depois }, _autor, agora) => {
      if (!antes || !depois) return null
      const donos = (dados: DadosCrus) => Object.fromEntries(campos.map(campo => [campo, dados[campo] ?? null]))
      const eram = donos(antes)
      return iguais(eram, donos(depois)) ? null : { registroId: id, eram, ate: agora }
    },
  },
  indices: [['registroId', 'ate']],
})

export const acessoDosDonosDeAntes = Object.fromEntries(
  Object.entries(DONOS).map(([colecao, campos]) => [donosAnterioresDe(colecao), guardarOsDeAntes(colecao, campos)]),
)

interface Quando {
  feitoEm: number
  /** Se o que se grava fala de um dia que só veio depois deste instante. */
  falaDeDepois: (instante: number) => boolean
}

/** De quem um registro era quando se fez o que agora chega; indefinido se ainda é do mesmo. */
type DonoDeEntao = (colecao: string, id: unknown) => DonoDeAntes | undefined

export const procurarDonos =
  ({ feitoEm, falaDeDepois }: Quando, procurar: Procura): DonoDeEntao =>
  (colecao, id) => {
    if (!Object.hasOwn(DONOS, colecao) || typeof id !== 'string') return
    const dono = oQueValia<DonoDeAntes>(procurar, donosAnterioresDe(colecao), ['registroId', id], feitoEm)
    return dono && dono.ate >= desdeQuandoEntrega() && !falaDeDepois(dono.ate) ? dono : undefined
  }

/** A mudança, com o que os registros dela então herdavam. */
export function comOsDonosDeEntao(
  { id, antes, depois }: MudancaDeDocumento,
  herda: readonly CampoHerdado[],
  donoDeEntao: DonoDeEntao,
): MudancaDeDocumento {
  const deEntao = (dados: DadosCrus): DadosCrus => {
    const eram = herda.flatMap(({ campo, de, por, valor }) => {
      const dono = DONOS[de]?.includes(valor) && donoDeEntao(de, dados[por])
      return dono ? [[campo, dono.eram[valor]]] : []
    })
    return { ...dados, ...Object.fromEntries(eram) }
  }
  return { id, antes: antes && deEntao(antes), depois: depois && deEntao(depois) }
}

export const outroDeEntao =
  (outro: OutroRegistro, donoDeEntao: DonoDeEntao): OutroRegistro =>
  (colecao, id, quando) => {
    const dados = outro(colecao, id, quando)
    const dono = dados && donoDeEntao(colecao, id)
    return dono ? { ...dados, ...dono.eram } : dados
  }
