/*
 * Generates the demonstration documents for two consecutive apurações of one company: the headers,
 * their lotes and the extratos.
 */
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { mesAnterior } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { apuradorDoAcervo } from './demonstracao/apurarOAcervo'
import { conferirLotes } from './lotes'
import { APURACOES, EXTRATOS, LOTES_DAS_APURACOES } from './tipos'

/** Os dois últimos meses de uma empresa; a outra fica por apurar. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['beneficios/pedidos', 'escalas/agenda', 'ponto/aparelhos', 'ponto/espelho', 'ponto/lotes'],
  gerar(hoje, acervo) {
    const apurar = apuradorDoAcervo(acervo, hoje, VIGILANCIA)
    const passado = mesAnterior(hoje.slice(0, 7))
    // With hoje in May, the first run covers March and has no predecessor. The April run receives
    // the March result rebuilt by conferirLotes, so the balance is carried forward; swapping the
    // two would leave April without its chain.
    const primeira = apurar(mesAnterior(passado), null)
    const segunda = apurar(passado, conferirLotes(primeira.cabecalho, primeira.lotes).apuracao)
    return [primeira, segunda].flatMap(({ cabecalho, lotes, extratos }) => [
      documento(APURACOES, cabecalho),
      ...lotes.map(lote => documento(LOTES_DAS_APURACOES, lote)),
      ...extratos.map(extrato => documento(EXTRATOS, extrato)),
    ])
  },
}
