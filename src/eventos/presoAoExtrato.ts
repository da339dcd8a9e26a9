import { diaBr } from '@/data/calendario/textos'
import type { CarimboDaConciliacao } from '@/data/lancamentos/conciliacao'

/** O que uma linha do extrato quitou só volta atrás desfazendo-a: senão ela ficaria a apontar para o que já não foi pago. */
export const presoAoExtrato = (carimbo: Pick<CarimboDaConciliacao, 'em'> | undefined): string | null =>
  carimbo ? `Desfaça antes a conciliação com o extrato de ${diaBr(carimbo.em)}.` : null
