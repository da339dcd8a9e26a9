import type { DadosCrus } from '@nuvem/comum/valores'
import type { Dia } from '@/data/calendario/dias'
import { cpfDeExemplo, pisDeExemplo } from '@/data/demonstracao/numeros'
import type { Acervo } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { demonstracaoDe } from '../base/demonstracaoGuardada'
import { comparar, type Medida } from './medida'

/** O último dia de um mês inteiro de exemplos: as medidas não dependem do dia em que se mede. */
export const DIA_DAS_MEDIDAS: Dia = '2026-11-30'
const PESSOAS_POR_POSTO = 10

type Colecoes = Map<string, Map<string, DadosCrus>>
/** De quem é um documento: ele se repete tantas vezes quanto a pessoa ou o posto. */
type Dono = { id: string; copias: number }

async function demonstracaoPorColecao(hoje: Dia): Promise<Colecoes> {
  const colecoes: Colecoes = new Map()
  for (const { colecao, id, dados } of await demonstracaoDe(hoje)) {
    const documentos = colecoes.get(colecao) ?? new Map<string, DadosCrus>()
    colecoes.set(colecao, documentos.set(id, { ...documentos.get(id), ...dados }))
  }
  return colecoes
}

const repartir = (ids: readonly string[], total: number): [string, Dono][] =>
  ids.map((id, i) => [id, { id, copias: Math.max(1, Math.ceil((total - i) / ids.length)) }])

function donosDosDocumentos(colecoes: Colecoes, pessoas: number): Map<string, Dono> {
  const idsDe = (colecao: string) => [...(colecoes.get(colecao)?.keys() ?? [])]
  const donos = new Map([
    ...repartir(idsDe('funcionarios'), pessoas),
    ...repartir(idsDe('postos'), pessoas / PESSOAS_POR_POSTO),
  ])
  for (const documentos of colecoes.values())
    for (const [id, { funcionarioId, postoId }] of documentos) {
      const dono = donos.get(id) ?? donos.get(String(funcionarioId)) ?? donos.get(String(postoId))
      if (dono) donos.set(id, dono)
    }
  return donos
}

/** Um id composto ("pessoa-001_2026-11") continua a ser o da pessoa dele. */
function idDaCopia(id: string, dono: Dono | undefined, copia: number): string {
  const vez = dono ? copia % dono.copias : 0
  if (!dono || !vez) return id
  return id.includes(dono.id) ? id.replace(dono.id, `${dono.id}c${vez}`) : `${id}c${vez}`
}

function trocarIds(valor: unknown, trocar: (id: string) => string): unknown {
  if (typeof valor === 'string') return trocar(valor)
  if (Array.isArray(valor)) return valor.map(item => trocarIds(item, trocar))
  if (valor?.constructor !== Object) return valor
  return Object.fromEntries(Object.entries(valor).map(([campo, dentro]) => [trocar(campo), trocarIds(dentro, trocar)]))
}

function numerosProprios(id: string, ordem: number): DadosCrus {
  const sorteio = criarSorteio(id)
  return { matricula: String(10_000 + ordem), cpf: cpfDeExemplo(sorteio), pis: pisDeExemplo(sorteio) }
}

/**
 * A demonstração com este tanto de gente, dez por posto. Tudo o que é de uma pessoa (`funcionarioId`) ou de um posto
 * (`postoId`) se repete com eles, em qualquer coleção: uma sala nova cresce sem que se mexa aqui.
 */
export async function empresaGrande(pessoas = 5_000, hoje = DIA_DAS_MEDIDAS): Promise<Acervo> {
  const colecoes = await demonstracaoPorColecao(hoje)
  const donos = donosDosDocumentos(colecoes, pessoas)
  const crescer = (colecao: string) => {
    const documentos: DadosCrus[] = []
    for (const [id, dados] of colecoes.get(colecao) ?? []) {
      documentos.push({ ...dados, id })
      for (let copia = 1; copia < (donos.get(id)?.copias ?? 1); copia++) {
        const novo = trocarIds({ ...dados, id }, texto => idDaCopia(texto, donos.get(texto), copia)) as DadosCrus
        if (colecao === 'funcionarios') Object.assign(novo, numerosProprios(String(novo.id), documentos.length))
        documentos.push(novo)
      }
    }
    return documentos
  }
  const crescidas = new Map<string, DadosCrus[]>()
  const acervo = (colecao: string): DadosCrus[] => {
    if (!crescidas.has(colecao))
      crescidas.set(
        colecao,
        crescer(colecao).map(dados => recontar(colecao, dados)),
      )
    return crescidas.get(colecao)!
  }
  // As linhas de um registro crescem com as pessoas, e o cabeçalho diz quantas são.
  const recontar = (colecao: string, dados: DadosCrus): DadosCrus => {
    if (!dados.linhasGuardadas) return dados
    const total = acervo(`${colecao}_linhas`).filter(({ registroId }) => registroId === dados.id).length
    return { ...dados, linhasGuardadas: { ...(dados.linhasGuardadas as DadosCrus), total } }
  }
  return acervo as unknown as Acervo
}

/** O trabalho pesado de uma sala com 5.000 pessoas ÷ com 500. Só se cronometra o que `preparar` devolve. */
export async function medirCrescimento(nome: string, preparar: (acervo: Acervo) => () => unknown): Promise<Medida> {
  const [grande, pequena] = [preparar(await empresaGrande(5_000)), preparar(await empresaGrande(500))]
  return { nome: `${nome}: 5.000 pessoas ÷ 500`, valor: await comparar(7, grande, pequena), limite: 12 }
}
