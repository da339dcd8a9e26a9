import { recusarSe } from '@nuvem/comum/erros'
import { useCallback, useLayoutEffect, useRef } from 'react'
import { type EstadoDaLeitura, oQueFaltaLer } from './estado'

const PRAZO_MS = 10_000

const aindaVem = ({ carregando, porAtualizar, erro }: EstadoDaLeitura): boolean =>
  carregando || (!!porAtualizar && !erro)

/**
 * Quem aperta o botão antes de os dados chegarem espera por eles, e a ação corre com o que chegou. Só se recusa quando a
 * leitura falha, ou passa de dez segundos. O formulário confere-se aqui dentro: enquanto espera, a pessoa ainda o muda.
 *
 *     const salvar = useDepoisDeLer(estadoDasLeituras(clientes), async () =>
 *       cobrarErros() ? null : salvarCarro(form, clientes.data),
 *     )
 *     <Botao disabled={gravando} onClick={() => gravar(salvar, 'salvar o carro')}>
 */
export function useDepoisDeLer<Pedido extends unknown[], Feito>(
  leitura: EstadoDaLeitura,
  agir: (...pedido: Pedido) => Feito | Promise<Feito>,
): (...pedido: Pedido) => Promise<Feito> {
  const agora = useRef({ leitura, agir })
  const esperando = useRef(new Set<() => void>())

  useLayoutEffect(() => {
    agora.current = { leitura, agir }
    if (!aindaVem(leitura)) for (const seguir of esperando.current) seguir()
  })
  // Quem sai da tela leva as leituras junto: o que se pediu não se fez, e é logo que se diz.
  useLayoutEffect(() => {
    const pedidos = esperando.current
    return () => {
      for (const seguir of pedidos) seguir()
    }
  }, [])

  return useCallback(async (...pedido: Pedido) => {
    if (aindaVem(agora.current.leitura))
      await new Promise<void>(resolver => {
        const prazo = setTimeout(seguir, PRAZO_MS)
        function seguir() {
          clearTimeout(prazo)
          esperando.current.delete(seguir)
          resolver()
        }
        esperando.current.add(seguir)
      })
    recusarSe(oQueFaltaLer(agora.current.leitura))
    return agora.current.agir(...pedido)
  }, [])
}
