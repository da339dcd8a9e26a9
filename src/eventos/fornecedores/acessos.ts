import type { AcessoDeTerceiro, CredencialDeTerceiro } from '../tipos'

export interface Estada {
  credencialId: string
  pessoaNome: string
  funcao: string
  empresaNome: string
  entradaEm: string
  saidaEm: string | null
}

/** Cada entrada com a saída que veio depois dela; uma segunda entrada fecha a de antes sem saída. */
export function estadas(acessos: readonly AcessoDeTerceiro[]): Estada[] {
  const abertas = new Map<string, Estada>()
  const todas: Estada[] = []
  for (const acesso of acessos.toSorted((a, b) => a.em.localeCompare(b.em))) {
    const { credencialId, pessoaNome, funcao, empresaNome, em } = acesso
    const aberta = abertas.get(credencialId)
    if (acesso.tipo === 'saida') {
      if (aberta) aberta.saidaEm = em
      abertas.delete(credencialId)
      continue
    }
    const nova = { credencialId, pessoaNome, funcao, empresaNome, entradaEm: em, saidaEm: null }
    abertas.set(credencialId, nova)
    todas.push(nova)
  }
  return todas
}

/** Quem entrou por último e ainda não saiu. */
export function acessosAindaDentro(acessos: readonly AcessoDeTerceiro[]): AcessoDeTerceiro[] {
  const ultimos = new Map<string, AcessoDeTerceiro>()
  for (const acesso of acessos) {
    const ultimo = ultimos.get(acesso.credencialId)
    if (!ultimo || ultimo.em < acesso.em) ultimos.set(acesso.credencialId, acesso)
  }
  return [...ultimos.values()].filter(({ tipo }) => tipo === 'entrada')
}

type DaCredencial = Pick<
  CredencialDeTerceiro,
  'pessoaId' | 'pessoaNome' | 'funcao' | 'empresaNome' | 'eventoId' | 'localId' | 'eventoData'
>

/** Uma passagem com esta credencial, ainda sem o id. */
export const novoAcesso = (
  { pessoaId, pessoaNome, funcao, empresaNome, eventoId, localId, eventoData }: DaCredencial,
  passagem: Pick<AcessoDeTerceiro, 'credencialId' | 'tipo' | 'em' | 'dispositivoId' | 'aparelho' | 'motivoManual'>,
): Omit<AcessoDeTerceiro, 'id'> => ({
  pessoaId,
  pessoaNome,
  funcao,
  empresaNome,
  eventoId,
  localId,
  eventoData,
  ...passagem,
})

/** Como um tablet de porta assina as passagens que registra. */
export const nomeDoTotem = (nome: string | undefined): string => `Totem ${nome || 'totem'}`
