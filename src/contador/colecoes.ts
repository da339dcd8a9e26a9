import type { ValorDoContador } from '@/data/contador/valorDoContador'
import type { ObrigacaoDaEmpresa } from './agenda/obrigacoes'
import type { AcessoDoContador, ConfigDaCentral } from './tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    contabil_agenda: ObrigacaoDaEmpresa
    contabil_config: ConfigDaCentral
    contabil_valores: ValorDoContador
    contabil_vinculos: AcessoDoContador
  }
}
