/*
 * Wraps the two tabs that work from the same reading of what is to be billed, adding the button
 * and the assistant that issue the month. The reading's loading state goes to the page frame,
 * while its error takes the place of the children.
 */
import { type ReactNode, useState } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { EmissaoDoMes } from '../emitir/assistente/EmissaoDoMes'
import type { LeituraDoAFaturar } from '../emitir/useAFaturar'
import { CentralFaturamentoPage } from './CentralFaturamentoPage'
import type { Central } from './useCentral'

export interface PropsComLeitura {
  central: Central
  leitura: LeituraDoAFaturar
}

/** O que o painel e o "a faturar" têm em comum: é neles que se emite o mês. */
export function MolduraDoAFaturar({
  aba,
  central,
  leitura,
  children,
}: PropsComLeitura & { aba: 'painel' | 'a-faturar'; children: ReactNode }) {
  // The assistant is drawn inside the page body, so it shows only once central and leitura have
  // finished loading.
  const [emitindo, setEmitindo] = useState(false)
  // False for those who can't edit, which leaves the title without a button.
  const acoes = central.podeEditar && (
    <Botao disabled={leitura.carregando} onClick={() => setEmitindo(true)}>
      Emitir o mês
    </Botao>
  )
  return (
    <CentralFaturamentoPage aba={aba} central={central} carregando={leitura.carregando} acoes={acoes}>
      {leitura.erro ? <ErroComTentar mensagem={mensagemDeErro(leitura.erro, 'ler o que há a faturar')} /> : children}
      {emitindo && <EmissaoDoMes central={central} leitura={leitura} aoFechar={() => setEmitindo(false)} />}
    </CentralFaturamentoPage>
  )
}
