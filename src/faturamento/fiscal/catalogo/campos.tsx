/*
 * Supplies the percentage field and the confirmation box used across the catalogue. The percentage
 * field keeps the raw text locally and passes on only complete, valid numbers, while its error
 * goes into the shared edicao.erros map that is consulted before saving. The confirmation box lays
 * marks not yet saved over the stored state and reports changes through edicao.marcar.
 */
import { type ReactNode, useEffect, useId, useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { comVirgula } from '@/data/texto/numeros'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { type LimitesDoPercentual, percentualDigitado } from '../percentualDigitado'
import type { EdicaoDoCatalogo } from './useEdicaoDoCatalogo'

export interface ComEdicao {
  edicao: EdicaoDoCatalogo
}

interface PropsDoPercentual extends ComEdicao, LimitesDoPercentual {
  rotulo: string
  /** Numa célula ou ficha, o rótulo só existe para o leitor de tela. */
  solto?: boolean
  dica?: ReactNode
  valor: number | null
  aoMudar: (valor: number | null) => void
}

export function CampoDePercentual({
  edicao: { erros },
  rotulo,
  solto,
  dica,
  valor,
  aoMudar,
  ...limites
}: PropsDoPercentual) {
  const id = useId()
  // The text is kept together with the value it stands for, which lets the next line tell typing
  // apart from a change made elsewhere.
  const [digitado, setDigitado] = useState({ texto: comVirgula(valor), valor })
  // While the value is unchanged the text stays as typed, so '2,50' is not rewritten under the
  // cursor. If the value moves from 2.5 to 5 by other means, the pair no longer matches and the
  // text is rebuilt from 5.
  const texto = digitado.valor === valor ? digitado.texto : comVirgula(valor)
  const { erro } = percentualDigitado(texto, limites)
  // Each field registers under its own id. The cleanup removes the entry when the error changes or
  // the field unmounts, so a removed row can't go on blocking the save.
  useEffect(() => {
    if (erro) erros.set(id, erro)
    return () => void erros.delete(id)
  }, [erros, id, erro])

  function digitar(novo: string) {
    const lido = percentualDigitado(novo, limites)
    const vale = !lido.erro && !lido.incompleto
    // An invalid or unfinished text is paired with the current value: it stays on screen while the
    // catalogue keeps its last good number.
    setDigitado({ texto: novo, valor: vale ? lido.valor : valor })
    if (vale) aoMudar(lido.valor)
  }

  const campo = (
    <CampoTexto
      inputMode="decimal"
      aria-label={solto ? rotulo : undefined}
      className={solto ? 'w-20 text-right tabular-nums' : 'tabular-nums'}
      error={erro}
      value={texto}
      aoMudar={digitar}
    />
  )
  return solto ? (
    <div data-erro-no-campo={erro ? '' : undefined}>
      {campo}
      {erro && (
        <p role="alert" className="mt-1 max-w-44 text-xs text-red-700">
          {erro}
        </p>
      )}
    </div>
  ) : (
    <CampoForm label={rotulo} hint={dica} error={erro}>
      {campo}
    </CampoForm>
  )
}

interface PropsDaConfirmacao extends ComEdicao {
  chave: string
  nome: string
  aConfirmar: boolean | undefined
}

export function CaixaDeConfirmacao({ edicao, chave, nome, aConfirmar }: PropsDaConfirmacao) {
  // A pending mark wins, even when false, which is why this uses ?? and not ||. Without one, the
  // box is the inverse of aConfirmar, so undefined shows as confirmed.
  const marcada = edicao.marcas[chave] ?? !aConfirmar
  // Author and day appear only for a confirmation already stored; a fresh mark has none yet.
  const gravada = marcada && !aConfirmar && edicao.config.confirmacoes[chave]
  return (
    <div title={edicao.ehAdmin ? undefined : 'Só o administrador confirma'} className="w-52 shrink-0">
      <LinhaDeMarcar
        checked={marcada}
        disabled={!edicao.ehAdmin}
        aoMudar={nova => edicao.marcar(chave, nova)}
        detalhe={gravada && `${gravada.por}, ${diaBr(gravada.em)}`}
      >
        <span className="sr-only">{nome}: </span>
        <span className={marcada ? 'text-emerald-700' : 'text-amber-800'}>
          {marcada ? 'confirmado' : 'a confirmar'}
        </span>
      </LinhaDeMarcar>
    </div>
  )
}
