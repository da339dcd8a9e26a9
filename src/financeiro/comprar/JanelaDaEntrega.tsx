/*
 * Records what arrived of a purchase, item by item. Typed texts and chosen sizes are kept by item
 * id and turned on each render into linhas, which feed both the local calculation and the request.
 * The local result gives the value preview, the notices and the closing sentence, while the answer
 * supplies the text about the expense. The purchase is frozen at opening, so the rows don't shift
 * under the user's typing.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { Fragment, useState } from 'react'
import { idDoItemTrazido } from '@/almoxarifado/saldos/estoqueAntigo'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Botao } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { compraAcao, frasesDoAviso } from './compraAcao'
import { quantidadeDigitada, quantidadeDoItem } from './compras'
import { faltaOTamanho, TamanhoNoEstoque } from './ItemNoEstoque'
import { faltaReceber, receberCompra, textoDaDespesaDaEntrega, valorDaEntrega } from './receberCompra'
import type { Compra, ItemDaCompra } from './tipos'

/**
 * An explicit almoxItemId wins; otherwise an estoqueId is translated into the matching warehouse
 * id. Both the size check and the size field go through here, so they look at the same item.
 */
const ondeEntra = ({ almoxItemId, estoqueId, almoxTamanho }: ItemDaCompra) => ({
  almoxItemId: almoxItemId ?? (estoqueId && idDoItemTrazido(estoqueId)),
  almoxTamanho,
})

export function JanelaDaEntrega({ compra: aoVivo, aoFechar }: { compra: Compra; aoFechar: () => void }) {
  const notificar = useToast()
  // O pedido de quando a janela abriu: se outra pessoa registrar esta entrega antes, o servidor recusa a segunda.
  const [compra] = useState(aoVivo)
  // Stays the same for the life of the window, so a repeated attempt carries the same key.
  const [chave] = useState(novoId)
  const [notaFiscal, setNotaFiscal] = useState('')
  // Kept as text so that half-typed input such as "2," survives the next render; the number is
  // derived in linhas.
  const [digitadas, setDigitadas] = useState<Record<string, string>>({})
  const [tamanhos, setTamanhos] = useState<Record<string, string>>({})
  const { data: doEstoque } = useCollection('almox_itens')
  // faltaReceber gives the outstanding quantity, so as a filter it drops items with 0 left to
  // receive.
  const faltam = compra.itens.filter(faltaReceber)
  // Just the items whose warehouse entry has sizes and whose order doesn't name a valid one; the
  // others show no size field.
  const semTamanho = faltam.filter(item => faltaOTamanho(ondeEntra(item), doEstoque))
  // Blank or unreadable text counts as 0 here so the preview can keep calculating. The error check
  // goes back to the raw text to tell the two apart.
  const linhas = faltam.map(({ id }) => ({
    itemId: id,
    quantidade: quantidadeDigitada(digitadas[id]) ?? 0,
    tamanho: tamanhos[id],
  }))
  const entrega = receberCompra(compra.itens, linhas)
  // Overwrites whatever was typed with the full outstanding quantities, written with a decimal
  // comma: 2.5 becomes "2,5".
  const chegouTudo = () =>
    setDigitadas(Object.fromEntries(faltam.map(item => [item.id, String(faltaReceber(item)).replace('.', ',')])))

  const { erros, cobrarErros } = useErrosDoFormulario<string>(() => {
    // Blank means nothing arrived of that item and is accepted. Text that quantidadeDigitada turns
    // into null is an error, as it would otherwise be recorded silently as 0.
    const ilegiveis = faltam.filter(({ id }) => digitadas[id]?.trim() && quantidadeDigitada(digitadas[id]) === null)
    // A size is demanded only where a quantity was entered, so an item that didn't arrive can't
    // block the rest. The general "Informe o que chegou." waits until no unreadable quantity
    // remains, which avoids two complaints about one mistake.
    return {
      ...Object.fromEntries(
        ilegiveis.map(({ id, descricao }) => [`quantidade:${id}`, `Informe a quantidade de "${descricao}".`]),
      ),
      ...Object.fromEntries(
        semTamanho.map(({ id, descricao }) => [
          `tamanho:${id}`,
          !!quantidadeDigitada(digitadas[id]) && !tamanhos[id] && `Escolha o tamanho de "${descricao}".`,
        ]),
      ),
      chegou: !ilegiveis.length && !entrega.aceitos && 'Informe o que chegou.',
    }
  })

  async function fazer() {
    if (cobrarErros()) return
    // entregasVistas is counted on the frozen purchase: if it opened with 2 deliveries, 2 is sent
    // even when a third has appeared since.
    const pedido = { chave, compraId: compra.id, linhas, notaFiscal, entregasVistas: compra.recebimentos.length }
    const recebida = await compraAcao({ acao: 'receber', ...pedido }).catch(erro => {
      throw new Error(`Não consegui registrar o recebimento: ${motivoDoErro(erro)}.`)
    })
    // The delivery is already recorded at this point, so local and returned notices are shown as
    // toasts without turning the result into a failure.
    for (const aviso of [...entrega.avisos, ...frasesDoAviso(recebida)]) notificar(aviso, 'error')
    const feito = entrega.estado === 'concluido' ? 'Pedido concluído.' : `Recebido em parte (${entrega.percentual}%).`
    // Takes the last delivery in the answer as the one just recorded. The trim removes the
    // trailing space left if the expense text is empty.
    return `${feito} ${textoDaDespesaDaEntrega(recebida.recebimentos.at(-1)!)}`.trim()
  }

  // Each hint passes a copy of the item with its quantity replaced by what is outstanding, so it
  // is worded the same way as an ordered quantity. The value shown comes from the same entrega
  // that fazer reports on.
  return (
    <JanelaDeAcao
      title="Receber a entrega"
      subtitulo={compra.numero}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Registrar o recebimento', oQueSeFazia: 'registrar o recebimento', fazer }}
    >
      <GrupoForm label="O que chegou" required error={erros.chegou}>
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          {faltam.map(item => (
            <Fragment key={item.id}>
              <CampoForm
                label={item.descricao}
                error={erros[`quantidade:${item.id}`]}
                hint={`Faltam ${quantidadeDoItem({ ...item, quantidade: faltaReceber(item) })}`}
              >
                <CampoTexto
                  inputMode="decimal"
                  placeholder="0"
                  value={digitadas[item.id] ?? ''}
                  aoMudar={texto => setDigitadas({ ...digitadas, [item.id]: texto })}
                />
              </CampoForm>
              {semTamanho.includes(item) && (
                <TamanhoNoEstoque
                  rotulo={`Tamanho de ${item.descricao}`}
                  item={doEstoque.find(({ id }) => id === ondeEntra(item).almoxItemId)}
                  valor={tamanhos[item.id]}
                  erro={erros[`tamanho:${item.id}`]}
                  aoEscolher={tamanho => setTamanhos({ ...tamanhos, [item.id]: tamanho })}
                />
              )}
            </Fragment>
          ))}
        </GradeDoFormulario>
      </GrupoForm>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <Botao variante="escritorio" onClick={chegouTudo}>
          Chegou tudo o que faltava
        </Botao>
        <p>
          Valor desta entrega: <b className="tabular-nums">{formatarCentavos(valorDaEntrega(compra, entrega))}</b>
        </p>
      </div>
      <CampoForm label="Nota fiscal">
        <CampoTexto maxLength={60} value={notaFiscal} aoMudar={setNotaFiscal} />
      </CampoForm>
    </JanelaDeAcao>
  )
}
