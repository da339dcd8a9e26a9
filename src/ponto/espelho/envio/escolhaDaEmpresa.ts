/*
 * Remembers, per organisation in localStorage, who signs timesheets for the company, and turns
 * that choice into a signer. Reading rebuilds each field from unchecked data, so damaged storage
 * gives defaults instead of an error. The stored ids gain a name and e-mail only in
 * assinanteDaEscolha, from the sectors passed in.
 */
import { MAXIMO_DO_CARGO } from '@/assinaturas/envelope/constantes'
import type { AssinanteDaEmpresa } from '@/assinaturas/envelope/pedido'
import type { SetorDeAssinatura } from '@/assinaturas/tipos'
import { comoTexto } from '@/data/texto/basico'

export interface EscolhaDaEmpresaNoEnvio extends Pick<AssinanteDaEmpresa, 'ordem' | 'setorId' | 'usuarioId' | 'cargo'> {
  com: boolean
}

const chaveDe = (orgId: string) => `tarvo.espelho.assinaturaDaEmpresa.v2.${orgId}`

/**
 * Missing or broken JSON and a localStorage that throws all end in {}, and so does a stored null,
 * through the last ??. Field types remain unchecked, which is why the caller converts each one.
 */
function lerGuardada(orgId: string): Record<string, unknown> {
  try {
    return JSON.parse(localStorage.getItem(chaveDe(orgId)) ?? '') ?? {}
  } catch {
    return {}
  }
}

/** Lembra quem assina, mas abre sempre sem a assinatura da empresa. */
export function lerEscolhaDaEmpresa(orgId: string): EscolhaDaEmpresaNoEnvio {
  const { ordem, setorId, usuarioId, cargo } = lerGuardada(orgId)
  return {
    com: false,
    ordem: ordem === 'colaborador-primeiro' ? ordem : 'empresa-primeiro',
    setorId: comoTexto(setorId),
    usuarioId: comoTexto(usuarioId),
    cargo: comoTexto(cargo).slice(0, MAXIMO_DO_CARGO),
  }
}

export function guardarEscolhaDaEmpresa(orgId: string, escolha: EscolhaDaEmpresaNoEnvio): void {
  try {
    localStorage.setItem(chaveDe(orgId), JSON.stringify(escolha))
  } catch {
    // Sem onde guardar, da próxima vez se escolhe de novo.
  }
}

/**
 * Gives null when the company signature is off, or when the remembered sector or person is no
 * longer in the list, so an old choice can't produce a signer who has left it.
 */
export function assinanteDaEscolha(
  { com, ...escolha }: EscolhaDaEmpresaNoEnvio,
  setores: readonly SetorDeAssinatura[],
): AssinanteDaEmpresa | null {
  const setor = setores.find(({ id }) => id === escolha.setorId)
  const responsavel = setor?.responsaveis.find(({ uid }) => uid === escolha.usuarioId)
  if (!com || !setor || !responsavel) return null
  const { nome, email, funcionarioId } = responsavel
  return { ...escolha, nome, email, funcionarioId, setorNome: setor.nome }
}
