import { novoId } from '@nuvem/comum/caminhos'
import type { Lote } from '@nuvem/servidor/banco'
import type { Ator } from '@/sessao/permissoes/ator'
import type { RegistroDeAuditoria } from '../trilha/mudanca'
import type { GravacaoFeita } from '../trilha/registrar'
import { type AcaoManual, montarRegistroDeAuditoria, registroManualDeAuditoria } from '../trilha/registro'

function somar(lote: Lote, { orgId }: Ator, registro: RegistroDeAuditoria | null): void {
  if (registro) lote.criar(`orgs/${orgId}/logs/${novoId()}`, { ...registro, origem: 'servidor' })
}

const comoAutor = (ator: Ator) => ({ uid: ator.uid, nome: ator.nome, email: ator.email, role: ator.role })
const opcoes = ({ isSuperAdmin, perfil }: Ator) => (isSuperAdmin && !perfil ? { modoSuporte: true } : {})

/** Põe na trilha do ambiente, no mesmo commit, o que o servidor gravou a pedido de alguém. */
export function anotarNaTrilha(lote: Lote, ator: Ator, ...feita: GravacaoFeita): void {
  somar(lote, ator, montarRegistroDeAuditoria(...feita, comoAutor(ator), opcoes(ator)))
}

/** O mesmo para um ato que não muda um registro só. */
export function anotarAcaoNaTrilha(lote: Lote, ator: Ator, acao: AcaoManual): void {
  somar(lote, ator, registroManualDeAuditoria(acao, comoAutor(ator), opcoes(ator)))
}
