/*
 * Lays out a statement under work: a card with title, period, the caller's content and the
 * balance, followed by the rows. The same trabalho object goes to the balance and the rows, for a
 * saved session as well as a fresh reading.
 */
import type { ReactNode } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { LinhasDoExtrato } from '../linhas/LinhasDoExtrato'
import { deAte } from './contaDoExtrato'
import { SaldoDoExtrato } from './SaldoDoExtrato'
import type { ExtratoEmTrabalho } from './trabalho'

interface Props {
  trabalho: ExtratoEmTrabalho
  titulo: string
  /** De onde vieram as linhas, e o que vale nelas. */
  origem: string
  acoes?: ReactNode
  children?: ReactNode
}

/**
 * The key remounts the rows when the account changes, so local state built for the previous
 * account is dropped.
 */
export const PainelDoExtrato = ({ trabalho, titulo, origem, acoes, children }: Props) => (
  <>
    <Cartao>
      <CabecalhoDoCartao
        apoio={`${deAte(trabalho.extrato)} · ${pluralizar(trabalho.extrato.transacoes.length, 'lançamento', 'lançamentos')} · ${origem}`}
        acoes={acoes}
      >
        {titulo}
      </CabecalhoDoCartao>
      <div className="flex flex-col gap-3">
        {children}
        <SaldoDoExtrato trabalho={trabalho} />
      </div>
    </Cartao>
    <LinhasDoExtrato key={trabalho.conta?.id} trabalho={trabalho} />
  </>
)
