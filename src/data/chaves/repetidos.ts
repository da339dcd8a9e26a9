import { type Chave, chavesDoRegistro, type EspecieDeChave } from './catalogo'

export interface RegistroComNome {
  id: string
  nome?: string
}

export interface GrupoDeRepetidos<R> {
  especie: EspecieDeChave
  registros: R[]
}

const comoTexto = ({ especie, valor }: Chave) => `${especie.tipo}:${valor}`

const lidas = new WeakMap<object, { colecao: string; chaves: Chave[] }>()

// O aviso do formulário confere a lista inteira a cada tecla; um registro guardado só se lê uma vez.
function chavesDoGuardado(colecao: string, registro: object): Chave[] {
  const lida = lidas.get(registro)
  if (lida?.colecao === colecao) return lida.chaves
  const chaves = chavesDoRegistro(colecao, registro)
  lidas.set(registro, { colecao, chaves })
  return chaves
}

/** Os registros que dividem o mesmo CPF, CNPJ ou outra chave única, em grupos. */
export function documentosRepetidos<R extends RegistroComNome>(
  colecao: string,
  registros: readonly R[],
): GrupoDeRepetidos<R>[] {
  const donos = new Map<string, GrupoDeRepetidos<R>>()
  for (const registro of registros) {
    for (const chave of chavesDoGuardado(colecao, registro)) {
      const grupo = donos.get(comoTexto(chave))
      if (!grupo) donos.set(comoTexto(chave), { especie: chave.especie, registros: [registro] })
      else if (!grupo.registros.includes(registro)) grupo.registros.push(registro)
    }
  }
  return [...donos.values()].filter(grupo => grupo.registros.length > 1)
}

/** O outro registro que já tem uma das chaves do formulário. */
export function documentoJaExistente<R extends RegistroComNome>(
  colecao: string,
  dados: object,
  registros: readonly R[],
  editId?: string | null,
): { especie: EspecieDeChave; existente: R } | null {
  const procuradas = new Map(chavesDoRegistro(colecao, dados).map(chave => [comoTexto(chave), chave.especie]))
  if (procuradas.size === 0) return null
  for (const existente of registros) {
    if (existente.id === editId) continue
    const repetida = chavesDoGuardado(colecao, existente).find(chave => procuradas.has(comoTexto(chave)))
    if (repetida) return { especie: repetida.especie, existente }
  }
  return null
}

/** Se o formulário muda uma chave única do registro; trocar só a pontuação não muda. */
export function chaveMudou(colecao: string, guardado: object, dados: object): boolean {
  const chaves = (registro: object) => chavesDoRegistro(colecao, registro).map(comoTexto).sort().join()
  return chaves(guardado) !== chaves({ ...guardado, ...dados })
}
