import type { CampoHerdado, MudancaDeDocumento, Procura, RegraDaColecao } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Ator } from '@/sessao/permissoes/ator'

/** O que se faz na rua é da empresa da pessoa ou do carro, e do cliente do posto. */
const DONOS: Readonly<Record<string, string>> = {
  funcionarios: 'empresaId',
  postos: 'clienteId',
  veiculos: 'empresaId',
}

const donosAnterioresDe = (colecao: string): string => `${colecao}_donos_anteriores`

/** De quem era cada um, e até que instante. */
interface DonoDeAntes {
  registroId: string
  era: unknown
  ate: number
}

const guardarODeAntes = (colecao: string, campo: string): RegraDaColecao<Ator> => ({
  le: () => false,
  escreve: () => false,
  historicoDe: {
    colecao,
    contar: ({ id, antes, depois }, _autor, agora) => {
      const era = antes?.[campo] ?? null
      return antes && depois && !iguais(era, depois[campo] ?? null) ? { registroId: id, era, ate: agora } : null
    },
  },
  indices: [['registroId', 'ate']],
})

export const acessoDosDonosDeAntes = Object.fromEntries(
  Object.entries(DONOS).map(([colecao, campo]) => [donosAnterioresDe(colecao), guardarODeAntes(colecao, campo)]),
)

interface Quando {
  feitoEm: number
  /** O que mudou antes disto já teve tempo de chegar a todos os telefones. */
  desde: number
  /** Se o que se grava fala de um dia que só veio depois deste instante. */
  falaDeDepois: (instante: number) => boolean
}

/** A mudança, com os donos que os registros tinham quando ela se fez. */
export function comOsDonosDeEntao(
  { id, antes, depois }: MudancaDeDocumento,
  herda: readonly CampoHerdado[],
  { feitoEm, desde, falaDeDepois }: Quando,
  procurar: Procura,
): MudancaDeDocumento {
  function deEntao(dados: DadosCrus): DadosCrus {
    const eram = herda.flatMap(({ campo, de, por, valor }) => {
      const qual = dados[por]
      if (DONOS[de] !== valor || typeof qual !== 'string') return []
      const [primeiro] = procurar<DonoDeAntes>(donosAnterioresDe(de), [
        ['registroId', '==', qual],
        ['ate', '>=', feitoEm],
      ]).sort((a, b) => a.ate - b.ate)
      return primeiro && primeiro.ate >= desde && !falaDeDepois(primeiro.ate) ? [[campo, primeiro.era]] : []
    })
    return { ...dados, ...Object.fromEntries(eram) }
  }
  return { id, antes: antes && deEntao(antes), depois: depois && deEntao(depois) }
}
