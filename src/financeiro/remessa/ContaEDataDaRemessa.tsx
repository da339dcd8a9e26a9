/*
 * Chooses the account that pays and the payment date for a remittance. `useContaDaRemessa` keeps
 * the choice in the parent, which needs the account for its own request, and the form below
 * receives that result as `pagadora`. The window of bank accounts opens from here and feeds the
 * same choice, so an account just saved there becomes the one selected.
 */
import { type ReactNode, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { chaveDaContaQuePaga, rotuloDaContaQuePaga } from './contaQuePaga'
import { JanelaDasContasQuePagam } from './JanelaDasContasQuePagam'
import type { ContaDaRemessa } from './tipos'
import { useContasQuePagam } from './useContasQuePagam'

/** A conta de onde sai o dinheiro: a escolhida ou, até lá, a que `preferir` der, senão a primeira. */
export function useContaDaRemessa(preferir?: (contas: readonly ContaDaRemessa[]) => ContaDaRemessa | undefined) {
  const { contas, ...leitura } = useContasQuePagam()
  const [escolhida, escolher] = useState('')
  // The choice is held as a key, not as an object, so it survives a new reading of the list and
  // brings the current data of that account. If no account has that key any more, the line falls
  // back to `preferir` and then to the first one. With an empty list `conta` is undefined, and
  // callers must allow for it.
  const conta = contas.find(uma => chaveDaContaQuePaga(uma) === escolhida) ?? preferir?.(contas) ?? contas[0]
  return { contas, conta, escolher, leitura }
}

interface Props {
  /**
   * Must be the result of one `useContaDaRemessa` call in the parent; a second call would keep a
   * separate choice.
   */
  pagadora: ReturnType<typeof useContaDaRemessa>
  data: Dia
  aoMudarData: (data: Dia) => void
  erros?: ErrosPorCampo<'conta' | 'dataPagamento'>
  /** Os outros botões, ao lado do das contas. */
  children?: ReactNode
}

/**
 * The date field starts at today, but the parent still has to check the date when it submits,
 * since the day can turn while the window is open.
 */
export function ContaEDataDaRemessa({ pagadora, data, aoMudarData, erros, children }: Props) {
  const { contas, conta, escolher } = pagadora
  const [vendoContas, setVendoContas] = useState(false)
  return (
    <>
      <GradeDoFormulario>
        <CampoForm label="Conta que paga" required error={erros?.conta}>
          <Selecao
            value={conta ? chaveDaContaQuePaga(conta) : ''}
            ordenar={false}
            opcoes={contas.map(uma => ({ id: chaveDaContaQuePaga(uma), nome: rotuloDaContaQuePaga(uma) }))}
            aoEscolher={escolher}
          />
        </CampoForm>
        <CampoForm label="Data do pagamento" required error={erros?.dataPagamento}>
          <CampoData value={data} min={hoje()} aoMudar={aoMudarData} />
        </CampoForm>
      </GradeDoFormulario>
      <div className="flex flex-wrap gap-2">
        <Botao variante="escritorio" onClick={() => setVendoContas(true)}>
          Contas bancárias
        </Botao>
        {children}
      </div>
      {vendoContas && (
        <JanelaDasContasQuePagam
          aoEscolher={salva => escolher(salva ? chaveDaContaQuePaga(salva) : '')}
          aoFechar={() => setVendoContas(false)}
        />
      )}
    </>
  )
}
