/*
 * Window for checking one baseline item: it offers the values the system already holds, accepts
 * another typed value and saves the result to the draft. The text state is the single source for
 * the value: the suggestion buttons and the field both write to it, and each render parses it
 * again into lido. From lido come the message that problema() hands to the window and the
 * conferido object that is sent.
 */
import { useState } from 'react'
import { CHAVE_DO_REGIME } from '@/data/contador/mapeamentos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Botao } from '@/data/ui/pagina/Botao'
import { useArea } from '../../entrar/area'
import { ConfirmacaoDeAltoImpacto } from '../../pecas/ConfirmacaoDeAltoImpacto'
import { nomeConfere } from '../../pecas/nomeConfere'
import { CampoDoValor } from '../../valores/CampoDoValor'
import { chaveDoCatalogo } from '../../valores/chaves'
import { lerValorDigitado } from '../../valores/lerValorDigitado'
import { rotuloDoValor, valoresEncontrados, valorParaDigitar, valorPorExtenso } from '../../valores/textosDoValor'
import type { ItemDoLote, LeituraDoSistema } from '../../valores/tipos'
import { gravarNoRascunho } from '../chamadas'
import { CampoDaJustificativa, JanelaDoItem } from '../JanelaDoItem'

interface Props {
  item: ItemDoLote
  loteId: string
  origens?: readonly LeituraDoSistema[]
  aoFechar: () => void
  aoGuardar: (rotulo: string) => void
}

/**
 * The id is split from the rest of the item because gravarNoRascunho takes it as a separate
 * argument, so it must not travel inside the item body. Without origens the list of suggestions
 * starts from an empty array.
 */
export function ConferirItemDaLinhaDeBase({ item: { id, ...item }, loteId, origens = [], aoFechar, aoGuardar }: Props) {
  const { orgId, empresaNome, empresaCnpj } = useArea()
  const { chave, unidade } = item
  // A key that is not in the catalogue still works: it is labelled with the key itself, and
  // valores stays undefined, which turns off the check against the list.
  const { rotulo = chave, valores } = chaveDoCatalogo(chave) ?? {}
  // The stored value only seeds the state on mount, so later renders do not overwrite what is
  // being typed.
  const [texto, setTexto] = useState(valorParaDigitar(item.valor, unidade))
  const [justificativa, setJustificativa] = useState(item.justificativa ?? '')
  const [nomeDigitado, setNomeDigitado] = useState('')
  const encontrados = valoresEncontrados(origens, unidade, valores)
  const lido = lerValorDigitado(texto, unidade)
  const ehRegime = chave === CHAVE_DO_REGIME

  // The order matters: lido.valor can be read only once parsing has succeeded, and the company
  // name is asked for last. For the regime key, a valid choice from the list still gives a message
  // until nomeDigitado matches empresaNome; for other keys the same choice gives null.
  function problema(): string | null {
    if (!lido.ok) return lido.erro
    // The parsed value is turned into text before it is compared with the list. An absent or empty
    // list accepts whatever was parsed.
    if (valores?.length && !valores.includes(String(lido.valor))) return 'Escolha um dos valores da lista.'
    return ehRegime && !nomeConfere(nomeDigitado, empresaNome)
      ? 'Digite o nome da empresa para confirmar o regime.'
      : null
  }
  // Built on each render, even while the text cannot be parsed; valor is then null, and problema()
  // returns the parsing error at the same time. A justification of only spaces becomes null, so
  // ListaDaLinhaDeBase goes on showing the item as inherited.
  const conferido = { ...item, valor: lido.ok ? lido.valor : null, justificativa: justificativa.trim() || null }

  return (
    <JanelaDoItem
      titulo={`Conferir: ${rotulo}`}
      rotulo="Guardar"
      oQueSeFaz="guardar"
      problema={problema()}
      gravar={() => gravarNoRascunho(orgId, loteId, `Linha de base — ${empresaNome}`, conferido, id)}
      aoGuardar={() => aoGuardar(rotulo)}
      aoFechar={aoFechar}
    >
      {encontrados.length > 0 && (
        <div className="flex flex-col gap-2 rounded-md bg-slate-50 p-3">
          <p className="font-medium">O que o sistema guarda hoje — escolha um, ou digite outro valor abaixo</p>
          {encontrados.map(({ valor, texto: comoSeLe, onde }) => (
            <div key={JSON.stringify(valor)}>
              <Botao
                variante="escritorio"
                className="aria-pressed:border-marca-500 aria-pressed:bg-marca-50"
                aria-pressed={valorParaDigitar(valor, unidade) === texto}
                onClick={() => setTexto(valorParaDigitar(valor, unidade))}
              >
                Usar {comoSeLe === '—' ? 'este valor' : valorPorExtenso(valor, unidade)}
              </Botao>
              <p className="mt-0.5 text-xs text-slate-600">{onde.join(' · ')}</p>
            </div>
          ))}
        </div>
      )}
      <CampoForm label={rotuloDoValor(unidade, valores)} error={texto && !lido.ok && lido.erro}>
        <CampoDoValor unidade={unidade} valores={valores} texto={texto} mudar={setTexto} />
      </CampoForm>
      {ehRegime && (
        <ConfirmacaoDeAltoImpacto nome={empresaNome} cnpj={empresaCnpj} valor={nomeDigitado} mudar={setNomeDigitado} />
      )}
      <CampoDaJustificativa
        rotulo="Justificativa (com ela, o item sai conferido por você)"
        valor={justificativa}
        mudar={setJustificativa}
      />
    </JanelaDoItem>
  )
}
