/*
 * Prepares two browser stores holding the same list of 200 documents, one of them crowded with
 * other lists, and has comparar time the same read on both. The function goes on globalThis so
 * that it can be called from outside the module.
 */
import { Disco } from '@nuvem/cliente/disco'
import { type ConsultaCrua, chaveDaConsulta, type DocumentoCru } from '@nuvem/comum/consulta'
import { comparar } from './medida'

const consultaDe = (colecao: string): ConsultaCrua => ({ colecao: `orgs/medidas/${colecao}`, filtros: [], ordem: [] })

const documentos = (quantos: number): DocumentoCru[] =>
  Array.from({ length: quantos }, (_, i) => ({
    id: `doc-${i}`,
    versao: i + 1,
    dados: { nome: `Registro número ${i}`, status: 'Ativo', observacoes: 'x'.repeat(200) },
  }))

async function aparelho(nome: string, outros: number): Promise<Disco> {
  const disco = await Disco.abrir(nome)
  if (!disco) throw new Error('O navegador não deixa guardar nada.')
  await disco.guardarCopia({ consulta: consultaDe('postos'), seq: 1, acesso: '', docs: documentos(200) })
  // Each pass stores 5,000 documents under a collection of its own: 100,000 makes 20 extra lists,
  // and 0 makes none.
  for (let i = 0; i < outros; i += 5_000)
    await disco.guardarCopia({ consulta: consultaDe(`outros-${i}`), seq: 1, acesso: '', docs: documentos(5_000) })
  return disco
}

/** Ler uma lista da cópia do aparelho com cem mil documentos de outras, contra um aparelho que só tem a dela. */
export async function medirCopia(): Promise<number> {
  const [cheio, vazio] = [await aparelho('cheio', 100_000), await aparelho('vazio', 0)]
  const chave = chaveDaConsulta(consultaDe('postos'))
  // Returns the work unstarted, so filling the stores stays outside what comparar runs.
  const ler = (disco: Disco) => async () => {
    for (let i = 0; i < 10; i++) await disco.lerCopia(chave)
  }
  return comparar(60, ler(cheio), ler(vazio))
}

Object.assign(globalThis, { medirCopia })
