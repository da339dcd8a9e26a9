import { lerConsulta } from '@nuvem/cliente/banco'
import type { Dados } from '@nuvem/comum/valores'
import { excluirFicha, FichaComHistoricoError } from '@/cadastro/saida/fichaDeColaborador'
import { somaDe } from '@/data/empresa/somaDe'
import { deleteItem } from '@/data/gravacao/itens'
import { colecaoDoAmbiente } from '@/data/leituras/referencias'
import { type AcharDono, COLECOES_COM_EXEMPLOS, ehDeExemplo, type NomeDaColecao } from './ehDeExemplo'
import { exigirMesmoAmbiente } from './mesmoAmbiente'
import { registroDeExemplo } from './registroDeExemplo'
import { soOServidorGrava } from './registrosDoServidor'

export interface GrupoDeLimpeza {
  colecao: NomeDaColecao
  rotulo: string
  ids: string[]
  /** Dos clientes, postos e colaboradores, na ordem dos ids. */
  nomes?: string[]
}

/** Quem depende de outro sai antes dele. */
const ORDEM_DE_APAGAR: readonly NomeDaColecao[] = [
  ...(['pontos', 'ocorrencias', 'biometria', 'frequencia_ajustes', 'escalas'] as const),
  ...(['faturas', 'despesas', 'auditorias', 'chamados', 'avisos', 'estoque'] as const),
  ...(['funcionarios', 'postos', 'clientes'] as const),
]

const COM_NOME: ReadonlySet<NomeDaColecao> = new Set(['clientes', 'postos', 'funcionarios'])
const COLECOES = Object.keys(COLECOES_COM_EXEMPLOS) as NomeDaColecao[]

export const totalDaLimpeza = (grupos: readonly GrupoDeLimpeza[]): number => somaDe(grupos, ({ ids }) => ids.length)

/** Os registros de exemplo que há entre todos os do ambiente. */
export function gruposDeLimpeza(registros: ReadonlyMap<NomeDaColecao, ReadonlyMap<string, Dados>>): GrupoDeLimpeza[] {
  const achar: AcharDono = (colecao, id) => registros.get(colecao)?.get(String(id))
  return COLECOES.flatMap(colecao => {
    const achados = [...(registros.get(colecao) ?? [])].filter(([, dados]) => ehDeExemplo(colecao, dados, achar))
    if (!achados.length) return []
    const ids = achados.map(([id]) => id)
    const nomes = achados.map(([id, { nome }]) => (typeof nome === 'string' && nome) || id)
    return { colecao, rotulo: COLECOES_COM_EXEMPLOS[colecao].rotulo, ids, ...(COM_NOME.has(colecao) && { nomes }) }
  })
}

export async function analisarDadosDeExemplo(): Promise<GrupoDeLimpeza[]> {
  const lidas = await Promise.all(
    COLECOES.map(async colecao => {
      const { docs } = await lerConsulta(colecaoDoAmbiente(colecao), { de: 'servidor' })
      return [colecao, new Map(docs.map(doc => [doc.id, doc.data<Dados>()]))] as const
    }),
  )
  return gruposDeLimpeza(new Map(lidas))
}

function apagar(colecao: NomeDaColecao, id: string): Promise<unknown> {
  if (colecao === 'funcionarios') return excluirFicha(id)
  return soOServidorGrava(colecao) ? registroDeExemplo({ acao: 'apagar', colecao, id }) : deleteItem(colecao, id)
}

/** Devolve os nomes das fichas que ficaram, por terem histórico. Para na primeira falha. */
export async function apagarDadosDeExemplo(
  grupos: readonly GrupoDeLimpeza[],
  aoApagar: (feitos: number) => void,
): Promise<string[]> {
  const conferirAmbiente = exigirMesmoAmbiente()
  const ficaram: string[] = []
  let feitos = 0
  for (const colecao of ORDEM_DE_APAGAR) {
    const { ids = [], nomes } = grupos.find(grupo => grupo.colecao === colecao) ?? {}
    for (const [i, id] of ids.entries()) {
      conferirAmbiente()
      try {
        await apagar(colecao, id)
        aoApagar(++feitos)
      } catch (erro) {
        if (!(erro instanceof FichaComHistoricoError)) throw erro
        ficaram.push(nomes?.[i] ?? id)
      }
    }
  }
  return ficaram
}
