import type { ReactNode } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { FilaDeAprovacoes } from '../aprovar/FilaDeAprovacoes'
import { emitirPedidoAprovado } from '../emitir/emitirPedidoAprovado'
import type { LeituraDoAFaturar } from '../emitir/useAFaturar'
import { CentralFaturamentoPage } from './CentralFaturamentoPage'
import type { Central } from './useCentral'

export interface PropsComLeitura {
  central: Central
  leitura: LeituraDoAFaturar
}

/** O que o painel e o "a faturar" têm em comum: é neles que se emite o mês e se decidem os pedidos. */
export function MolduraDoAFaturar({
  aba,
  central,
  leitura,
  children,
}: PropsComLeitura & { aba: 'painel' | 'a-faturar'; children: ReactNode }) {
  return (
    <CentralFaturamentoPage aba={aba} central={central} carregando={leitura.carregando}>
      <FilaDeAprovacoes emitirTriagem={emitirPedidoAprovado} />
      {leitura.erro ? <ErroComTentar mensagem={mensagemDeErro(leitura.erro, 'ler o que há a faturar')} /> : children}
    </CentralFaturamentoPage>
  )
}
