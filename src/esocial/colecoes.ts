import type { ConfigDoEsocial } from '@/cadastro/esocial/ambiente'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import type { TransferenciaEntreEmpresas } from './pessoas/transferencia/transferencia'
import type { EventoPorGerar } from './porGerar'
import type { ConfigDaReinf, EventoReinf } from './reinf/tipos'
import type { EventoEsocial, LoteEsocial, PassoDaTrilhaDoEsocial, TotalizadorDoEsocial } from './tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    esocial_competencias: CompetenciaDoEsocial
    esocial_config: ConfigDoEsocial
    esocial_eventos: EventoEsocial
    esocial_lotes: LoteEsocial
    esocial_por_gerar: EventoPorGerar
    esocial_totalizadores: TotalizadorDoEsocial
    esocial_transferencias: TransferenciaEntreEmpresas
    esocial_trilha: PassoDaTrilhaDoEsocial
    reinf_config: ConfigDaReinf
    reinf_eventos: EventoReinf
  }
}
