/*
 * Creates a purchase requisition or edits an existing one, depending on whether compra is given.
 * Item rows are held as typed text and converted to numbers on each render; validation and saving
 * read the converted rows. The remaining fields live in a single form object. Saving validates,
 * checks that companies are loaded or that the purchase may still be edited, and then sends a
 * create or edit action. A creation also reports the new id to the parent.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { empresasAtivas } from '@/cadastro/empresas/empresasAtivas'
import { comVirgula } from '@/data/texto/numeros'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { motivoDoErro } from '@/sessao/erros/frases'
import { SeletorDeCategoria, SeletorDeCentro } from '../plano/seletores'
import { compraAcao } from './compraAcao'
import { aindaSeEdita, errosDosItens, MUDOU_DE_ETAPA, quantidadeDigitada, unidadeNoEstoque } from './compras'
import { faltaOTamanho, ItemNoEstoque, useItensDoEstoque } from './ItemNoEstoque'
import type { Compra, ItemDaCompra, RequisicaoDeCompra } from './tipos'

/**
 * Keeps just what the form works with, so price and received quantity don't enter the rows.
 * estoqueId has no field here but is carried along so that an edit doesn't drop it. The unit falls
 * back to '' to give the text field a string.
 */
const comoSeDigita = ({ id, descricao, quantidade, unidade = '', ...item }: ItemDaCompra) => ({
  id,
  descricao,
  unidade,
  almoxItemId: item.almoxItemId,
  almoxTamanho: item.almoxTamanho,
  estoqueId: item.estoqueId,
  quantidade: comVirgula(quantidade),
})

/**
 * The id is made before anything is saved because the error messages of each row are looked up by
 * it.
 */
const itemNovo = () => comoSeDigita({ id: novoId(), descricao: '', quantidade: 1 })

interface Props {
  /**
   * Its absence is what puts the window in creation mode.
   */
  compra?: Compra
  postos: readonly OpcaoDeFiltro[]
  /**
   * Called after a creation succeeds, not after an edit.
   */
  aoCriar?: (id: string) => void
  aoFechar: () => void
}

export function JanelaDaRequisicao({ compra, postos, aoCriar, aoFechar }: Props) {
  const { ator } = useAuth()
  const notificar = useToast()
  const { empresaDoQueComeca, empresasVisiveis, carregando } = useEmpresa()
  const empresas = empresasAtivas(empresasVisiveis)
  const doEstoque = useItensDoEstoque()
  // One key per opened window, sent with a creation; a retry after a failed attempt repeats it.
  const [chave] = useState(novoId)
  const [escolhida, setEmpresaId] = useState('')
  // Derived instead of copied into state, so a default company that arrives after the first render
  // still takes effect, until the user picks another.
  const empresaId = escolhida || empresaDoQueComeca
  // The purchase as it stood on opening. It goes with the edit because the compra prop may change
  // while the user types, and this tells the server which version the edit started from.
  const [aoAbrir] = useState(compra)
  // Seeded once, so an update of the purchase doesn't overwrite what is being typed. A new
  // requisition opens with one blank row of quantity 1.
  const [digitados, setDigitados] = useState(() => compra?.itens.map(comoSeDigita) ?? [itemNovo()])
  // When editing, the state holds the whole purchase object despite the narrower type, so fields
  // without an input here travel along in the request.
  const [form, setForm] = useState<Omit<RequisicaoDeCompra, 'itens'>>(compra ?? { solicitanteNome: ator?.nome })
  // Builds on the form of the current render, so fields that change together need one call; the
  // posto field does this to clear the cost centre along with its own change.
  const mudar = (mudanca: typeof form) => setForm({ ...form, ...mudanca })
  // Locks the unit field only once the row already matches the stock item. With stock counted in
  // "cx", a row in "cx" is locked, while an older row in "un" stays open to be corrected. A row
  // tied to no known stock item also stays open.
  const jaEstaNaDoEstoque = ({ almoxItemId, unidade }: (typeof digitados)[number]) => {
    const doItem = doEstoque.find(({ id }) => id === almoxItemId)
    return !!doItem && unidade === unidadeNoEstoque(doItem)
  }
  // Text that can't be read becomes 0 so the rows have numeric quantities; digitados keeps the
  // original text for the fields.
  const itens = digitados.map(item => ({ ...item, quantidade: quantidadeDigitada(item.quantidade) ?? 0 }))
  // Row errors are keyed by field and item id, the same keys the fields look up. A company is
  // demanded only on creation and when at least one active company exists, so a registry without
  // companies doesn't block the request.
  const { erros, cobrarErros } = useErrosDoFormulario<string>(() => ({
    ...errosDosItens(itens),
    ...Object.fromEntries(
      itens.map(item => [
        `tamanho:${item.id}`,
        faltaOTamanho(item, doEstoque) && `Escolha o tamanho de "${item.descricao}".`,
      ]),
    ),
    empresaId: !compra && !empresaId && empresas.length > 0 && 'Escolha a empresa que compra.',
  }))

  async function fazer() {
    if (cobrarErros()) return
    // While companies load the list may be empty, and the company check above passes on an empty
    // list. Stopping here prevents a purchase from being created without a company merely because
    // the reading hadn't finished.
    if (!compra && carregando) throw new Error('Ainda estou lendo as empresas. Tente de novo em instantes.')
    // compra is the live prop, so it may have moved to another stage since the window opened. The
    // user is told, the window closes without sending the changes, and no success text is
    // returned.
    if (compra && !aindaSeEdita(compra)) {
      notificar(MUDOU_DE_ETAPA, 'error')
      return void aoFechar()
    }
    // itens has to come last: when editing, form still contains the purchase's original items, and
    // the reverse order would send those instead of the edited rows.
    const requisicao = { ...form, itens }
    // An edit sends no company, since the company field is offered on creation alone.
    const gravada = await compraAcao(
      compra
        ? { acao: 'editar', compraId: compra.id, requisicao, aoAbrir }
        : { acao: 'criar', chave, empresaId, requisicao },
    ).catch(falha => {
      throw new Error(`Não consegui gravar. ${motivoDoErro(falha)}.`)
    })
    // The edit branch returns here, so aoCriar isn't called for an existing purchase. The fallback
    // word covers a requisition with no number.
    if (compra) return `${gravada.numero || 'Requisição'} atualizada.`
    aoCriar?.(gravada.id)
    return `${gravada.numero} criado. Agora registre as cotações.`
  }

  // Choosing a stock item fills the description only if it was blank, but replaces the unit with
  // the one stock is counted in; removing the choice keeps both. Changing the posto clears the
  // cost centre, whose field is offered only while no posto is chosen, so a hidden value isn't
  // sent. The company picker needs at least two active companies to appear.
  return (
    <JanelaDeAcao
      size="lg"
      title={compra ? `Editar ${compra.numero ?? 'a requisição'}` : 'Nova requisição'}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar a requisição', oQueSeFazia: 'gravar', fazer }}
    >
      {!compra && !carregando && !empresas.length && (
        <Aviso>Não há empresa cadastrada: o pedido e as contas dele ficam sem empresa.</Aviso>
      )}
      {!!compra?.cotacoes.length && <Aviso>Já há cotações. Se os itens mudarem, peça outras aos fornecedores.</Aviso>}
      <ListaRepetivel
        itens={digitados}
        mudar={setDigitados}
        novo={itemNovo}
        rotuloDeAdicionar="Mais um item"
        vazio="Descreva ao menos um item."
        minimo="7rem"
        titulo={(_, posicao) => `Item ${posicao}`}
        campos={(item, mudarItem) => (
          <>
            <CampoForm
              label="Descrição"
              required
              error={erros[`descricao:${item.id}`]}
              className="col-span-full sm:col-span-3"
            >
              <CampoTexto maxLength={250} value={item.descricao} aoMudar={descricao => mudarItem({ descricao })} />
            </CampoForm>
            <CampoForm label="Quantidade" required error={erros[`quantidade:${item.id}`]}>
              <CampoTexto
                inputMode="decimal"
                value={item.quantidade}
                aoMudar={quantidade => mudarItem({ quantidade })}
              />
            </CampoForm>
            <CampoForm label="Unidade">
              <CampoTexto
                maxLength={20}
                placeholder="un, cx, kg"
                // O que chegar soma-se ao que há na prateleira, que se conta nesta.
                disabled={jaEstaNaDoEstoque(item)}
                value={item.unidade}
                aoMudar={unidade => mudarItem({ unidade })}
              />
            </CampoForm>
            {doEstoque.length > 0 && (
              <ItemNoEstoque
                valor={item}
                itens={doEstoque}
                erro={erros[`tamanho:${item.id}`]}
                aoMudar={(noEstoque, escolhido) =>
                  mudarItem({
                    ...noEstoque,
                    descricao: item.descricao || (escolhido?.nome ?? ''),
                    unidade: escolhido ? unidadeNoEstoque(escolhido) : item.unidade,
                  })
                }
              />
            )}
          </>
        )}
      />
      <GradeDoFormulario>
        {!compra && empresas.length > 1 && (
          <CampoForm label="Empresa que compra" required error={erros.empresaId}>
            <Selecao value={empresaId} aoEscolher={setEmpresaId} vazio="Escolha a empresa" opcoes={empresas} />
          </CampoForm>
        )}
        <CampoForm label="Quem pede">
          <CampoTexto
            maxLength={200}
            value={form.solicitanteNome ?? ''}
            aoMudar={solicitanteNome => mudar({ solicitanteNome })}
          />
        </CampoForm>
        <CampoForm label="Posto">
          <Selecao
            value={form.postoId ?? ''}
            aoEscolher={postoId => mudar({ postoId, centroCustoId: '' })}
            vazio="Estrutura da empresa"
            opcoes={postos}
          />
        </CampoForm>
        {!form.postoId && (
          <CampoForm label="Centro de custo">
            <SeletorDeCentro value={form.centroCustoId} aoMudar={centroCustoId => mudar({ centroCustoId })} />
          </CampoForm>
        )}
        <CampoForm label="Categoria">
          <SeletorDeCategoria value={form.categoriaId} aoMudar={categoriaId => mudar({ categoriaId })} />
        </CampoForm>
      </GradeDoFormulario>
      <GradeDoFormulario>
        <CampoForm label="Por que comprar">
          <CaixaDeTexto
            rows={2}
            maxLength={2000}
            value={form.justificativa ?? ''}
            aoMudar={justificativa => mudar({ justificativa })}
          />
        </CampoForm>
        <CampoForm label="Observações para o fornecedor">
          <CaixaDeTexto
            rows={2}
            maxLength={2000}
            value={form.observacao ?? ''}
            aoMudar={observacao => mudar({ observacao })}
          />
        </CampoForm>
      </GradeDoFormulario>
      <LinhaDeMarcar checked={!!form.urgente} aoMudar={urgente => mudar({ urgente })}>
        Urgente
      </LinhaDeMarcar>
    </JanelaDeAcao>
  )
}
