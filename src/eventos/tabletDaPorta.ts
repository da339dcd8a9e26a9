import type { MudancaDeDocumento, RegraDaColecao } from '@nuvem/comum/acesso'
import { paraMs } from '@/data/calendario/fuso'
import { desdeQuandoEntrega } from '@/data/offline/antesDeMudar'
import type { PerfilDoTablet } from '@/ponto/aparelhos/servidor/pareamentos'
import { type Ator, montarAtor } from '@/sessao/permissoes/ator'
import type { Aparelho } from '@/shell/aparelho/aparelho'

/** O relógio de um tablet se acerta pelo servidor, e ainda assim erra um pouco. */
const FOLGA_DO_RELOGIO_MS = 5 * 60_000

/** A casa em cuja porta este tablet fica; nulo para quem não é um deles. */
export const casaDoTablet = ({ role, perfil }: Ator): string | null =>
  (role === 'Dispositivo' && perfil?.eventoLocalId) || null

export const ehDoTabletDaCasa = (quem: Ator, { depois }: MudancaDeDocumento): boolean =>
  !!depois && casaDoTablet(quem) !== null && depois.localId === casaDoTablet(quem)

/** O instante de algo que já aconteceu; nulo para o que não se lê, ou ainda não chegou. */
export function aconteceuEm(em: unknown): number | null {
  const ms = typeof em === 'string' ? Date.parse(em) : Number.NaN
  return ms <= Date.now() + FOLGA_DO_RELOGIO_MS ? ms : null
}

/** O que demora a chegar, fora o que esperou por sinal. */
const DEMORA_DA_REDE_MS = 60_000

/**
 * Quem entrou por um tablet sem rede trabalhou: o que lá se fez antes de a central o desligar, ou de outro tomar o lugar dele,
 * ainda chega, por uns dias. Quem levou o tablet pode inventar a hora e a espera, mas não o silêncio: o que se fez antes do último
 * sinal dele já tinha chegado.
 */
export const tambemDoDesligado =
  (escreve: RegraDaColecao<Ator>['escreve'], depoisDeDesligado = escreve): RegraDaColecao<Ator>['escreve'] =>
  (quem, mudanca, outro, procurar) => {
    if (escreve(quem, mudanca, outro, procurar)) return true
    if (quem.role !== null || !mudanca.depois) return false
    const perfil = outro('usuarios', quem.uid) as PerfilDoTablet | null
    const { substituidoEmMs: ateMs = 0 } = perfil ?? {}
    const dispositivoId = perfil?.dispositivoId ?? perfil?.desligadoDe
    if (!perfil || !dispositivoId || ateMs < desdeQuandoEntrega()) return false
    const { saidaEm, entradaEm, em } = mudanca.depois
    const horaDita = paraMs(saidaEm ?? entradaEm ?? em) ?? Number.POSITIVE_INFINITY
    const { feitaEmMs = Number.POSITIVE_INFINITY } = mudanca
    const aparelhos = procurar?.<Aparelho>('aparelhos', [['usuarioUid', '==', quem.uid]]) ?? []
    const sinais = aparelhos.map(({ ultimoAcesso }) => paraMs(ultimoAcesso) ?? 0)
    const semSinal = Math.min(horaDita, feitaEmMs) >= Math.max(0, ...sinais) - FOLGA_DO_RELOGIO_MS
    if (!semSinal || horaDita > ateMs || feitaEmMs > ateMs + DEMORA_DA_REDE_MS) return false
    const ligado = { ...perfil, dispositivoId, ativo: true }
    const era = montarAtor({ conta: quem, orgId: quem.orgId, perfil: ligado, grupos: [] })
    return depoisDeDesligado(era, mudanca, outro, procurar)
  }
