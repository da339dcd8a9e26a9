import type { ConhecimentoDoGestor } from './gestor/ajustes/baseDeCargos'
import type { NotasDaVez } from './gestor/servidor/vezDoSetor'
import type { CobrancaDoGestor, RelatorioDoGestor } from './gestor/tipos'
import type { AuditoriaDeQualidade, AvisoDoMural } from './inicio/tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    auditorias: AuditoriaDeQualidade
    avisos: AvisoDoMural
    gestor_cobrancas: CobrancaDoGestor
    gestor_conhecimento: ConhecimentoDoGestor
    gestor_relatorios: RelatorioDoGestor
    vezes_do_gestor: NotasDaVez
  }
}
