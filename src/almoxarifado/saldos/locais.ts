/*
 * Lists the places in use and turns a place id into a name, with the central place supplied by
 * code rather than by the registered list.
 */
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { compararTexto } from '@/data/texto/basico'
import type { LocalDoAlmoxarifado } from '../tiposDoMaterial'

export const NOME_DO_LOCAL_CENTRAL = 'Almoxarifado central'

/** Existe em toda empresa e nunca é gravado. */
export const localCentralDoAlmoxarifado: LocalDoAlmoxarifado = {
  id: 'central',
  nome: NOME_DO_LOCAL_CENTRAL,
  tipo: 'almoxarifado',
  ativo: true,
}

/** Os almoxarifados em uso: o central e, por nome, os cadastrados. */
export const locaisDoAlmoxarifado = (cadastrados: readonly LocalDoAlmoxarifado[]): LocalDoAlmoxarifado[] => [
  localCentralDoAlmoxarifado,
  ...cadastrados
    .filter(({ id, ativo }) => id !== localCentralDoAlmoxarifado.id && ativo !== false)
    .sort((a, b) => compararTexto(a.nome, b.nome)),
]

/**
 * The central id is answered before the search, since the list need not contain it. The search
 * ignores ativo, so a deactivated place that is in the list keeps its name.
 */
export const nomeDoAlmoxarifado = (
  localId: string | null | undefined,
  locais: readonly LocalDoAlmoxarifado[],
): string =>
  localId === localCentralDoAlmoxarifado.id
    ? NOME_DO_LOCAL_CENTRAL
    : (locais.find(({ id }) => id === localId)?.nome ?? seNaoVeio('almox_locais', 'Almoxarifado removido'))
