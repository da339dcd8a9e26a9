import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { retornoDoBanco } from '@/eventos/remessas/paraTestes'
import type { Vida } from '../../paraTestes'
import type { abrirFinanceiro } from '../financeiro/paraTestes'

interface Mundo {
  financeiro: ReturnType<typeof abrirFinanceiro>
  marcar(dia: Dia, hora: string, fazer: () => Promise<unknown>): void
  receber(chave: string, centavos: number): void
}

/** O banco lê o arquivo e paga a chave que está nele: os Pix, pela ordem. */
const pixDoArquivo = (arquivo: string) =>
  Array.from(
    arquivo.matchAll(/^.{7}3.{5}A.{105}(\d{15}).*\r\n.{7}3.{5}B.*?(\w+)@x\.com/gim),
    ([, centavos, chave]) => ({ chave: chave!.toLowerCase(), centavos: Number(centavos) }),
  )

/** O que acontece a um arquivo de Pix, do envio ao retorno. */
export function abrirBanco({ sorte }: Vida, { financeiro, marcar, receber }: Mundo) {
  const pagos = new Set<number>()

  return async function pagarAEquipe(): Promise<void> {
    const arquivo = await financeiro.pagarAEquipe(nsa => pagos.has(nsa))
    const pix = pixDoArquivo(arquivo)
    if (!pix.length) return
    const amanha = somarDias(hoje(), 1)
    const acaso = sorte.inteiro(1, 100)
    if (acaso <= 8) {
      // Ninguém o subiu: cancela-se, e faz-se outro.
      marcar(amanha, '09:00', financeiro.cancelarArquivo)
      marcar(amanha, '09:30', pagarAEquipe)
      return
    }
    pagos.add(Number(/R(\d{6})P/.exec(arquivo)![1]))
    const tudoPago = acaso > 32 && acaso <= 38
    const ditos = pix.map(() => (!tudoPago && sorte.chance(0.03) ? 'AN' : '00'))
    for (const [i, { chave, centavos }] of pix.entries()) if (ditos[i] === '00') receber(chave, centavos)
    const ler = (como: readonly string[], hora?: string) => () =>
      financeiro.lerRetorno(retornoDoBanco(arquivo, como, hora))
    if (acaso <= 14) {
      // Cancelado por engano, com o banco já a pagar: a janela do arquivo seguinte manda conferir.
      marcar(amanha, '09:00', financeiro.cancelarArquivo)
      marcar(amanha, '09:30', pagarAEquipe)
      marcar(amanha, '10:00', ler(ditos))
      marcar(amanha, '10:30', pagarAEquipe)
    } else if (acaso <= 24) {
      const agendados = pix.map(() => 'BD')
      marcar(amanha, '09:00', ler(agendados, '080000'))
      marcar(somarDias(amanha, 1), '09:00', ler(ditos))
    } else if (tudoPago) {
      // O retorno não veio: dá-se baixa pelo extrato.
      marcar(amanha, '09:00', financeiro.liquidarArquivo)
    } else {
      marcar(amanha, '09:00', ler(ditos))
      if (acaso <= 32) marcar(amanha, '09:10', ler(ditos))
    }
  }
}
