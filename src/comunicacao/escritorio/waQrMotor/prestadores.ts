import { celularValido } from '../../conversas/telefone'

interface PrestadorDaLista {
  id: string
  origem?: string
  status?: string
  telefone?: string
}

/** Quem, de uma lista já filtrada do cadastro de prestadores, pode ir para um grupo. */
export function publicoDePrestadores(lista: readonly PrestadorDaLista[] | null | undefined) {
  const porId = new Map<string, PrestadorDaLista>()
  for (const item of lista ?? []) if (item?.id && !porId.has(item.id)) porId.set(item.id, item)
  const todos = [...porId.values()]
  const prestadores = todos.filter(({ origem }) => origem === 'prestador')
  const ativos = prestadores.filter(({ status }) => status !== 'Bloqueado' && status !== 'Inativo')
  const comTelefone = ativos.filter(({ telefone }) => celularValido(telefone)).length
  return {
    ids: ativos.map(({ id }) => id),
    comTelefone,
    semTelefone: ativos.length - comTelefone,
    descartadosColaboradores: todos.length - prestadores.length,
    descartadosInativos: prestadores.length - ativos.length,
  }
}

const ROTULOS = {
  funcao: 'função',
  status: 'situação',
  cnv: 'CNV',
  reciclagem: 'reciclagem',
  rosto: 'rosto',
  pix: 'PIX',
  origem: 'origem',
  autorizador: 'autoriza troca',
  busca: 'busca',
} as const

const MAIOR_VALOR = 60

/** Para quem cria o grupo conferir de que lista ele saiu. */
export function descreverFiltroDePrestadores(filtro: Readonly<Record<string, unknown>> | null | undefined): string {
  const partes = Object.entries(ROTULOS).flatMap(([campo, rotulo]) => {
    const valor = filtro?.[campo]
    return typeof valor === 'string' && valor.trim() ? [`${rotulo}: ${valor.trim().slice(0, MAIOR_VALOR)}`] : []
  })
  const outros = [filtro?.extras, filtro?.faixas].reduce<number>(
    (soma, campos) => soma + Object.keys(campos ?? {}).length,
    0,
  )
  if (outros) partes.push(`${outros} campo(s) do cadastro`)
  return partes.join(' · ') || 'todos os prestadores'
}
