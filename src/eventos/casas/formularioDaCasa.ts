/*
 * Converts a venue to form values and back, and reads coordinates out of pasted text. The form
 * never holds null for text fields; `casaParaGravar` restores null for a missing client and cleans
 * the fence.
 */
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import type { CercaDaCasa, LocalDeEvento } from '../tipos'

export type FormularioDaCasa = Omit<LocalDeEvento, 'id' | 'clienteNome' | 'clienteId'> & { clienteId: string }

const RAIO_MINIMO_M = 25
const RAIO_PADRAO_M = 150

export const formularioDaCasa = (casa?: LocalDeEvento | null): FormularioDaCasa => ({
  nome: casa?.nome ?? '',
  endereco: casa?.endereco ?? '',
  clienteId: casa?.clienteId ?? '',
  contatoNome: casa?.contatoNome ?? '',
  contatoTelefone: casa?.contatoTelefone ?? '',
  geo: casa?.geo ?? null,
  status: casa?.status ?? 'Ativo',
})

/**
 * The decimal part is required, which lets a comma serve both as decimal mark and as separator.
 */
const NUMERO = String.raw`-?\d+[.,]\d+`
const PAR = new RegExp(String.raw`(${NUMERO})\s*[,;]\s*(${NUMERO})`)

/** A cerca levada para o par de coordenadas copiado de um mapa qualquer; nula quando o texto não tem um. */
export function coordenadasColadas(texto: string, atual: CercaDaCasa | null): CercaDaCasa | null {
  // "-22,97012; -43,18244" gives -22.97012 and -43.18244. Without a match the list is empty and
  // both stay undefined.
  const [lat, lng] = (PAR.exec(texto)?.slice(1) ?? []).map(n => Number(n.replace(',', '.')))
  if (lat === undefined || lng === undefined || Math.abs(lat) > 90 || Math.abs(lng) > 180) return null
  return { lat, lng, raioM: atual?.raioM || RAIO_PADRAO_M, bloquearFora: atual?.bloquearFora ?? false }
}

function cercaParaGravar(geo: CercaDaCasa | null): CercaDaCasa | null {
  // A point at exactly 0, 0 counts as no fence.
  if (!geo || !Number.isFinite(geo.lat) || !Number.isFinite(geo.lng) || (geo.lat === 0 && geo.lng === 0)) return null
  const { lat, lng, raioM, bloquearFora } = geo
  // A radius of 10 is raised to 25, while 0 falls back to 150.
  return { lat, lng, raioM: Math.max(RAIO_MINIMO_M, raioM || RAIO_PADRAO_M), bloquearFora: bloquearFora === true }
}

export const errosDaCasa = ({ nome }: FormularioDaCasa) => ({ nome: !nome.trim() && 'Informe o nome do local.' })

/**
 * The client's name is copied next to its id; an id not in `clientes` stores a null name.
 */
export const casaParaGravar = (
  form: FormularioDaCasa,
  clientes: readonly Pick<ClienteDeEvento, 'id' | 'nome'>[],
): Omit<LocalDeEvento, 'id'> => ({
  nome: form.nome.trim(),
  endereco: form.endereco.trim(),
  clienteId: form.clienteId || null,
  clienteNome: clientes.find(c => c.id === form.clienteId)?.nome ?? null,
  contatoNome: form.contatoNome.trim(),
  contatoTelefone: form.contatoTelefone.trim(),
  geo: cercaParaGravar(form.geo),
  status: form.status,
})
