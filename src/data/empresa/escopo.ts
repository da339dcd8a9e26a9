import type { Ator } from '@/sessao/permissoes/ator'
import { limitesDe } from '@/sessao/permissoes/limites'
import type { Dia } from '../calendario/dias'
import { naData, todosNaData } from '../passado/passado'
import { type ContratoDaEmpresa, empresaDaFatura, type FaturaDaEmpresa, faturaCancelada } from './faturas'
import { mapaPorId } from './mapaPorId'

export type PostoDaEmpresa = { id: string; contratoId?: string | null; clienteId?: string | null }
export type DespesaDaEmpresa = { empresaId?: string | null; status?: string; valorCentavos?: unknown }
export type RegistroDaOperacao = {
  postoId?: string | null
  clienteId?: string | null
  /** O dia dele: o contrato pode ter passado a outra empresa desde então. */
  data?: Dia
}

type PorId<T> = ReadonlyMap<string, T>

export const empresaDoPosto = (
  posto: Pick<PostoDaEmpresa, 'contratoId'> | null | undefined,
  contratosPorId: PorId<ContratoDaEmpresa>,
): string | null => (posto?.contratoId && contratosPorId.get(posto.contratoId)?.empresaId) || null

export const empresaDoPostoPorId = (
  postoId: string | null | undefined,
  postosPorId: PorId<PostoDaEmpresa>,
  contratosPorId: PorId<ContratoDaEmpresa>,
): string | null => (postoId ? empresaDoPosto(postosPorId.get(postoId), contratosPorId) : null)

/** Um registro sem empresa passa em qualquer escolha: a tela avisa dele em vez de escondê-lo. */
export const passaNaEmpresa = (
  empresaDoRegistro: string | null | undefined,
  empresaSelecionada: string | null | undefined,
): boolean => !empresaSelecionada || !empresaDoRegistro || empresaDoRegistro === empresaSelecionada

export const empresasDoCliente = (clienteId: string, contratos: readonly ContratoDaEmpresa[]): string[] => [
  ...new Set(contratos.flatMap(c => (c.clienteId === clienteId && c.empresaId ? [c.empresaId] : []))),
]

/** A empresa de um registro da operação. Um cliente atendido por duas empresas não é adivinhado. */
export function empresaDaOperacao(
  { postoId, data = '', ...registro }: RegistroDaOperacao,
  postosPorId: PorId<PostoDaEmpresa>,
  contratosDeHoje: readonly ContratoDaEmpresa[],
): string {
  const deHoje = postosPorId.get(postoId ?? '')
  const posto = deHoje && naData(deHoje, data)
  const contratos = todosNaData(contratosDeHoje, data)
  const doContrato = posto?.contratoId && contratos.find(c => c.id === posto.contratoId)?.empresaId
  if (doContrato) return doContrato
  const clienteId = registro.clienteId || posto?.clienteId
  const [empresa, outra] = clienteId ? empresasDoCliente(clienteId, contratos) : []
  return empresa && !outra ? empresa : ''
}

export function recortarPorEmpresa<F extends FaturaDaEmpresa, D extends DespesaDaEmpresa>({
  empresaId,
  faturas,
  despesas,
  contratos,
}: {
  empresaId: string | null | undefined
  faturas: readonly F[]
  despesas: readonly D[]
  contratos: readonly ContratoDaEmpresa[]
}): { faturas: readonly F[]; despesas: readonly D[] } {
  if (!empresaId) return { faturas, despesas }
  const contratosPorId = mapaPorId(contratos)
  return {
    faturas: faturas.filter(f => passaNaEmpresa(empresaDaFatura(f, contratosPorId), empresaId)),
    despesas: despesas.filter(d => passaNaEmpresa(d.empresaId, empresaId)),
  }
}

const somarCentavos = (registros: readonly { valorCentavos?: unknown }[]): number =>
  registros.reduce((soma, { valorCentavos }) => soma + (Number.isFinite(valorCentavos) ? Number(valorCentavos) : 0), 0)

/** O que nenhuma empresa pode chamar de seu, para a tela avisar. */
export function registrosSemEmpresa<F extends FaturaDaEmpresa, D extends DespesaDaEmpresa>({
  faturas,
  despesas,
  contratos,
}: {
  faturas: readonly F[]
  despesas: readonly D[]
  contratos: readonly ContratoDaEmpresa[]
}) {
  const contratosPorId = mapaPorId(contratos)
  const semEmpresa = faturas.filter(f => !faturaCancelada(f) && !empresaDaFatura(f, contratosPorId))
  const despesasSemEmpresa = despesas.filter(d => d.status !== 'Cancelada' && !d.empresaId)
  return {
    faturasDeContrato: semEmpresa.filter(f => f.contratoId),
    faturasAvulsas: semEmpresa.filter(f => !f.contratoId),
    despesas: despesasSemEmpresa,
    faturasCentavos: somarCentavos(semEmpresa),
    despesasCentavos: somarCentavos(despesasSemEmpresa),
    total: semEmpresa.length + despesasSemEmpresa.length,
  }
}

const SUFIXO_SOCIETARIO =
  /[\s,.-]+(?:ltda(?:\.?\s*-\s*|\.?\s+|\.)me|ltda|me|epp|eireli|s\/a|s\.a|sa|sociedade simples|ss)\.?$/i

/** O nome sem a forma jurídica do fim; um nome que é só a forma jurídica fica como está. */
export function nomeSemSufixoSocietario(razaoSocial: string): string {
  const nome = razaoSocial.replace(/\s+/g, ' ').trim()
  return nome.replace(SUFIXO_SOCIETARIO, '').trim() || nome
}

/** De que empresa é cada posto, e quais a escolha do cabeçalho deixa ver. */
export function recorteDaOperacao(
  postos: readonly PostoDaEmpresa[],
  contratos: readonly ContratoDaEmpresa[],
  empresaSelecionada: string,
) {
  const postosPorId = mapaPorId(postos)
  const contratosPorId = mapaPorId(contratos)
  const empresaDe = (postoId: string | null | undefined) => empresaDoPostoPorId(postoId, postosPorId, contratosPorId)
  return {
    empresaDe,
    recortando: Boolean(empresaSelecionada),
    passa: (postoId: string | null | undefined) => passaNaEmpresa(empresaDe(postoId), empresaSelecionada),
    /** Quantos itens têm um posto de que não se sabe a empresa. */
    semDono: <T>(lista: readonly T[], postoDe: (item: T) => string | null | undefined): number =>
      lista.filter(item => postoDe(item) && !empresaDe(postoDe(item))).length,
  }
}

/**
 * Se um posto é mesmo das empresas que a pessoa vê: o contrato dele chegou-lhe. Nos outros trabalha gente que não lhe chega, e um lugar
 * sem ninguém à vista não é uma vaga.
 */
export function conhecedorDosPostos(
  quem: Ator | null,
  contratos: readonly Pick<ContratoDaEmpresa, 'id'>[],
): (posto: Pick<PostoDaEmpresa, 'contratoId'>) => boolean {
  if (!quem || !limitesDe(quem).empresas.length) return () => true
  const lidos = new Set(contratos.map(({ id }) => id))
  return ({ contratoId }) => !!contratoId && lidos.has(contratoId)
}
