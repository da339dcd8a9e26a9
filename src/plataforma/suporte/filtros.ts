import { textoCasa } from '@/data/ui/listas/busca'
import { motivosDoAcesso } from './textos'
import { MOTIVO_NAO_INFORMADO, ondeFoi, SITUACOES_DA_VISITA, type VisitaDoSuporte } from './visitas'

export interface FiltroDosAcessos {
  orgId: string
  quemUid: string
  /** O id de um motivo; "sem" é das visitas que não dizem nenhum. */
  motivo: string
  situacao: string
  /** "com": só as visitas em que se gravou algo; "sem": só as outras. */
  gravou: string
  busca: string
}

export const SEM_FILTRO: FiltroDosAcessos = { orgId: '', quemUid: '', motivo: '', situacao: '', gravou: '', busca: '' }
export const SEM_MOTIVO = 'sem'

export const GRAVACOES: Readonly<Record<string, string>> = {
  com: 'Só visitas com gravação',
  sem: 'Só visitas sem gravação',
}

export const filtrarVisitas = (
  visitas: readonly VisitaDoSuporte[],
  { orgId, quemUid, motivo, situacao, gravou, busca }: FiltroDosAcessos,
  nomeDoCliente: (orgId: string) => string,
): VisitaDoSuporte[] =>
  visitas.filter(
    v =>
      (!orgId || v.orgId === orgId) &&
      (!quemUid || v.quemUid === quemUid) &&
      (!motivo || (v.motivoId ?? SEM_MOTIVO) === motivo) &&
      (!situacao || v.situacao === situacao) &&
      (!gravou || (gravou === 'com') === v.alteracoes.length > 0) &&
      textoCasa(
        busca,
        nomeDoCliente(v.orgId),
        v.quemNome,
        v.quemEmail,
        v.motivo ?? '',
        v.detalhe ?? '',
        ...v.alteracoes.flatMap(registro => [ondeFoi(registro), registro.resumo ?? '']),
      ),
  )

/** O recorte, como o papel o diz; `visitas` são todas as do período. */
export function descreverFiltros(
  { orgId, quemUid, motivo, situacao, gravou, busca }: FiltroDosAcessos,
  periodo: string,
  visitas: readonly VisitaDoSuporte[],
  nomeDoCliente: (orgId: string) => string,
): string[] {
  const rotuloDoMotivo =
    motivo === SEM_MOTIVO ? MOTIVO_NAO_INFORMADO : (motivosDoAcesso.find(({ id }) => id === motivo)?.rotulo ?? motivo)
  return [
    `Cliente: ${orgId ? nomeDoCliente(orgId) : 'todos'}`,
    `Período: ${periodo}`,
    quemUid && `Pessoa: ${visitas.find(v => v.quemUid === quemUid)?.quemNome ?? quemUid}`,
    motivo && `Motivo: ${rotuloDoMotivo}`,
    situacao && `Situação: ${SITUACOES_DA_VISITA[situacao as VisitaDoSuporte['situacao']] ?? situacao}`,
    gravou && GRAVACOES[gravou],
    busca.trim() && `Busca: "${busca.trim()}"`,
  ].filter((linha): linha is string => !!linha)
}
