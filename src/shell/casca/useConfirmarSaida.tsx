/*
 * Puts a question between asking to leave and leaving. `pedirSaida` fills one state object, which
 * opens the dialog returned as `janela`; the caller has to render that node, and `sair` runs from
 * its confirm button. Two independent warnings hang on the same state: typed data not saved, and
 * records still on the device.
 */
import { type ReactNode, useState } from 'react'
import { haPorEnviar } from '@/data/offline/porEnviar'
import { haJanelaAlterada } from '@/data/ui/janelas/edicoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'

/** Sair pede a senha de novo, e leva junto o que estava digitado: antes, pergunta. */
export function useConfirmarSaida(sair: () => void): { pedirSaida: () => void; janela: ReactNode } {
  // Null means closed. `porEnviar` stays undefined until its check answers, and its warning is not
  // shown meanwhile.
  const [pedido, setPedido] = useState<{ haFormulario: boolean; porEnviar?: boolean } | null>(null)
  const fechar = () => setPedido(null)
  return {
    pedirSaida: () => {
      setPedido({ haFormulario: haJanelaAlterada() })
      // The dialog does not wait for this check. If the person has already closed it, `aberto` is
      // null and stays null, so a late answer cannot open it again.
      void haPorEnviar().then(porEnviar => setPedido(aberto => aberto && { ...aberto, porEnviar }))
    },
    janela: (
      <Janela
        open={pedido !== null}
        aoFechar={fechar}
        title="Sair do sistema?"
        footer={
          <>
            <Botao variante="secundario" onClick={fechar}>
              Continuar no sistema
            </Botao>
            <Botao
              onClick={() => {
                fechar()
                sair()
              }}
            >
              Sair
            </Botao>
          </>
        }
      >
        <div className="flex flex-col gap-3 text-sm text-slate-700">
          <p>Para entrar de novo será preciso o e-mail (ou CPF) e a senha.</p>
          {pedido?.porEnviar && (
            <p role="status" className="font-medium text-slate-900">
              Há registros seus neste aparelho que ainda não chegaram ao servidor. Se você sair agora, eles só seguem
              quando você entrar de novo aqui: se puder, espere o sinal.
            </p>
          )}
          {pedido?.haFormulario && (
            <p className="font-medium text-slate-900">
              Há um formulário aberto que ainda não foi salvo — ao sair, o que foi digitado se perde.
            </p>
          )}
        </div>
      </Janela>
    ),
  }
}

export const confirmacaoDeSaida = useConfirmarSaida
