import { useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { mesCurto } from '../../plano/tela/mesCurto'
import { type ValoresDoAno, valorEmTodosOsMeses } from '../orcamento'

interface Props {
  rotulo: string
  mes: Mes
  guardado: number
  disabled: boolean
  gravar: (meses: ValoresDoAno) => Promise<void>
}

export function CampoDoTeto({ rotulo, mes, guardado, disabled, gravar }: Props) {
  const notify = useToast()
  const [digitado, setDigitado] = useState<number | null>(null)
  const [salvando, setSalvando] = useState(false)
  const valor = digitado ?? guardado

  async function salvar(meses: ValoresDoAno) {
    setSalvando(true)
    try {
      await gravar(meses)
      setDigitado(null)
    } catch (erro) {
      notify(mensagemDeErro(erro, 'salvar o orçamento'), 'error')
    }
    setSalvando(false)
  }

  return (
    <div className="flex w-full flex-col gap-1.5 sm:w-48">
      <CampoDinheiro
        aria-label={rotulo}
        valueCents={valor}
        onChangeCents={setDigitado}
        disabled={disabled || salvando}
      />
      {salvando ? (
        <Botao disabled>Salvando…</Botao>
      ) : (
        valor !== guardado && (
          <>
            <Botao onClick={() => salvar({ [mes.slice(5)]: valor })}>Salvar em {mesCurto(mes)}</Botao>
            <Botao variante="secundario" onClick={() => salvar(valorEmTodosOsMeses(valor))}>
              Salvar no ano todo
            </Botao>
          </>
        )
      )}
    </div>
  )
}
