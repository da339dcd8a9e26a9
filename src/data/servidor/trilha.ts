import { novoId } from '@nuvem/comum/caminhos'
import type { Escrita } from '@nuvem/comum/escrita'
import { type Dados, decodificar } from '@nuvem/comum/valores'
import type { MudancasDoAmbiente } from '@nuvem/servidor/armazem/porta'
import { Lote } from '@nuvem/servidor/banco'
import { type Ator, acaoDaMudanca } from '@/sessao/permissoes/ator'
import type { AcaoDaTrilha, RegistroDeAuditoria } from '../trilha/mudanca'
import { contadaPeloServidor } from '../trilha/oQueSeConta'
import type { GravacaoFeita } from '../trilha/registrar'
import { type AcaoManual, montarRegistroDeAuditoria, registroManualDeAuditoria } from '../trilha/registro'

function somar(
  lote: Lote,
  { orgId, noAplicativo }: Pick<Ator, 'orgId' | 'noAplicativo'>,
  registro: RegistroDeAuditoria | null,
): void {
  const onde = noAplicativo && { noAplicativo }
  if (registro) lote.criar(`orgs/${orgId}/logs/${novoId()}`, { ...registro, ...onde, origem: 'servidor' })
}

const comoAutor = (ator: Ator) => ({ uid: ator.uid, nome: ator.nome, email: ator.email, role: ator.role })
const opcoes = ({ isSuperAdmin, perfil }: Ator) => (isSuperAdmin && !perfil ? { modoSuporte: true } : {})

/** Põe na trilha do ambiente, no mesmo commit, o que o servidor gravou a pedido de alguém. */
export function anotarNaTrilha(lote: Lote, ator: Ator, ...feita: GravacaoFeita): void {
  somar(lote, ator, montarRegistroDeAuditoria(...feita, comoAutor(ator), opcoes(ator)))
}

const O_SISTEMA = { uid: 'sistema', nome: 'Sistema' }

/** O mesmo para o que o servidor mudou por si, sem ninguém pedir. */
export function anotarDaRotina(lote: Lote, orgId: string, ...feita: GravacaoFeita): void {
  somar(lote, { orgId }, montarRegistroDeAuditoria(...feita, O_SISTEMA, { modoSuporte: false }))
}

/** O mesmo para um ato que não muda um registro só. */
export function anotarAcaoNaTrilha(lote: Lote, ator: Ator, acao: AcaoManual): void {
  somar(lote, ator, registroManualDeAuditoria(acao, comoAutor(ator), opcoes(ator)))
}

const ACOES: Record<ReturnType<typeof acaoDaMudanca>, AcaoDaTrilha> = {
  inserir: 'criacao',
  editar: 'alteracao',
  excluir: 'exclusao',
}

/** As entradas do que uma página mudou nas coleções que ela não conta. */
export function trilhaDaPagina(ator: Ator, { mudancas }: MudancasDoAmbiente): Escrita[] {
  const lote = new Lote()
  for (const mudanca of mudancas) {
    if (!contadaPeloServidor(mudanca.colecao)) continue
    const [antes, ficou] = [mudanca.antes, mudanca.depois].map(
      dados => dados && decodificar<Dados>(structuredClone(dados)),
    )
    const apagados = Object.fromEntries(Object.keys(antes ?? {}).map(campo => [campo, null]))
    const depois = ficou ? { ...apagados, ...ficou } : null
    anotarNaTrilha(lote, ator, ACOES[acaoDaMudanca(mudanca)], mudanca.colecao, mudanca.id, antes ?? null, depois)
  }
  return lote.escritas
}
