import type { VersaoDoPainel } from './arrumar/versoes'
import type { ConhecimentoDoGestor } from './gestor/ajustes/baseDeCargos'
import type { ConfigDoSetorDoGestor, ConfigPrivadaDoGestor } from './gestor/ajustes/configDoGestor'
import type { NotasDaVez } from './gestor/servidor/vezDoSetor'
import type { SetorDoGestor } from './gestor/setores'
import type { CobrancaDoGestor, RelatorioDoGestor } from './gestor/tipos'
import type { AuditoriaDeQualidade, AvisoDoMural } from './inicio/tipos'
import type { ConfigDoPainel } from './quadro/tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    auditorias: AuditoriaDeQualidade
    avisos: AvisoDoMural
    gestor_cobrancas: CobrancaDoGestor
    gestor_conhecimento: ConhecimentoDoGestor
    gestor_relatorios: RelatorioDoGestor
    vezes_do_gestor: NotasDaVez
  }
  interface Documentos {
    /**
     * Partial, because a sector may have no stored entry yet; a reader must cope with a missing
     * key.
     */
    gestor: Partial<Record<SetorDoGestor, ConfigDoSetorDoGestor>>
    gestor_privado: Partial<ConfigPrivadaDoGestor>
    painel: ConfigDoPainel
    painel_versoes: { versoes: VersaoDoPainel[] }
  }
}
