/*
 * Adds the eSocial and Reinf collections to the library's Colecoes interface, so that each
 * collection name leads to the type of its documents. It is a type declaration only and creates
 * nothing at run time. The imports at the top make this a module, which is what lets the
 * declaration extend the library's types instead of standing in for them.
 */
import type { ConfigDoEsocial } from '@/cadastro/esocial/ambiente'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import type { BaixaDoEsocial, EventoBaixado, PessoaDaBaixa } from './baixa/tipos'
import type { LinhaDeTabelaDoEsocial } from './empregador/lotacao'
import type { TransferenciaEntreEmpresas } from './pessoas/transferencia/transferencia'
import type { EventoPorGerar } from './porGerar'
import type { ConfigDaReinf, EventoReinf } from './reinf/tipos'
import type { Apuracao } from './servidor/governo/ensaio/apuracao'
import type { EventoEsocial, LoteEsocial, PassoDaTrilhaDoEsocial, TotalizadorDoEsocial } from './tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    esocial_assinados: { eventoId: string; xml: string }
    esocial_baixa_eventos: EventoBaixado
    esocial_baixa_pessoas: PessoaDaBaixa
    esocial_baixas: BaixaDoEsocial
    /** Gravar nela põe a fila a andar. */
    esocial_chamadas: { marca: string }
    esocial_competencias: CompetenciaDoEsocial
    esocial_config: ConfigDoEsocial
    /**
     * The Apuracao type has the company's id added here, so the stored document has one field more
     * than the calculation itself.
     */
    esocial_ensaio: Apuracao & { empresaId: string }
    esocial_eventos: EventoEsocial
    esocial_lotes: LoteEsocial
    esocial_por_gerar: EventoPorGerar
    esocial_respostas: { gzip: string }
    /**
     * The counter field is ultima here and ultimo in reinf_sequencias, so code cannot be shared
     * between the two without mapping the name.
     */
    esocial_sequencias: { ultima: number }
    esocial_tabelas: LinhaDeTabelaDoEsocial
    esocial_totalizadores: TotalizadorDoEsocial
    esocial_transferencias: TransferenciaEntreEmpresas
    esocial_trilha: PassoDaTrilhaDoEsocial
    reinf_config: ConfigDaReinf
    /** O que o ensaio responderá a quem consultar o lote. */
    reinf_ensaio: { consulta: string }
    reinf_eventos: EventoReinf
    reinf_respostas: { eventos: string[]; resposta: string }
    reinf_sequencias: { ultimo: number }
    /**
     * assinado may be absent or null, so test for a value and not just for the presence of the
     * field.
     */
    reinf_xml: { xml: string; assinado?: string | null }
  }
}
