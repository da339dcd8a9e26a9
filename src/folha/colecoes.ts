import type { MesPago } from '@/ponto/frequencia/folhasPagas'
import type { CabecalhoDoAdiantamento } from './adiantamento/adiantamentoGuardado'
import type { Contracheque } from './contracheques/contracheque'
import type { ContrachequeImportado, ImportacaoGuardada } from './contracheques/importacao/tipos'
import type { RecadoDoMesFechado } from './diferencas/tipos'
import type { CabecalhoDaFolha } from './folhaFechada'
import type { LancamentoDaPrevia } from './lancamentos/tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    adiantamentos_fechados: CabecalhoDoAdiantamento
    contracheques: Contracheque
    contracheques_importacoes: ImportacaoGuardada
    contracheques_importados: ContrachequeImportado
    folhas_fechadas: CabecalhoDaFolha
    lancamentos_previa: LancamentoDaPrevia
    meses_fechados: MesPago
    recados_do_mes_fechado: RecadoDoMesFechado
  }
}
