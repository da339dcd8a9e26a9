/*
 * Collects a supplier's quote and records it on the purchase. Fields live in one form object,
 * while the chosen file waits beside it until saving turns it into a URL. Saving validates,
 * uploads the file if there is one, and then sends the quote with that URL. The supplier is either
 * picked from the register or typed as a free name.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { CampoDeAnexo } from '@/data/arquivos/CampoDeAnexo'
import { enviarOrcamentoDeCompra } from '@/data/arquivos/envios'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { CampoDeDias } from '../fornecedores/CampoDeDias'
import { SeletorDeFornecedor } from '../fornecedores/SeletorDeFornecedor'
import type { Fornecedor } from '../fornecedores/tipos'
import { compraAcao } from './compraAcao'
import { errosDaCotacao } from './compras'
import type { Compra, CotacaoDaCompra } from './tipos'

interface Props {
  compra: Compra
  fornecedores: readonly Fornecedor[]
  aoFechar: () => void
}

export function JanelaDaCotacao({ compra, fornecedores, aoFechar }: Props) {
  // Generated once when the window mounts, so trying again after a failure sends the same key
  // rather than a new one.
  const [chave] = useState(novoId)
  const [form, setForm] = useState<Omit<CotacaoDaCompra, 'id'>>({ fornecedorNome: '', valorTotalCentavos: 0 })
  const [arquivo, setArquivo] = useState<File | null>(null)
  // Merges into the form of the current render. Two calls in one event would both start from that
  // form and the second would undo the first, so fields that change together go in a single call,
  // as the supplier picker does.
  const mudar = (mudanca: Partial<CotacaoDaCompra>) => setForm({ ...form, ...mudanca })
  // Shown as the placeholder and not copied into the form: a supplier who usually gives 30 days
  // displays a faint "30" while prazoPagamentoDias stays unset.
  const prazoDeCostume = fornecedores.find(({ id }) => id === form.fornecedorId)?.prazoPagamentoDias
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaCotacao(form))

  async function fazer() {
    if (cobrarErros()) return
    // The upload comes first because the quote has to carry its URL; if it fails, no quote is
    // sent. Without a file anexo is null, and spreading null adds nothing.
    const anexo = arquivo && { anexoUrl: await enviarOrcamentoDeCompra(compra.id, arquivo) }
    await compraAcao({ acao: 'cotar', chave, compraId: compra.id, cotacao: { ...form, ...anexo } })
    return 'Cotação registrada.'
  }

  // Picking a supplier also blanks the typed name, so an earlier free name doesn't travel with a
  // registered supplier. Clearing the pick sets fornecedorId to '', which brings the name field
  // back.
  return (
    <JanelaDeAcao
      title="Nova cotação"
      subtitulo={compra.numero}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Registrar a cotação', oQueSeFazia: 'gravar a cotação', fazer }}
    >
      <CampoForm label="Fornecedor" required error={erros.fornecedorId}>
        <SeletorDeFornecedor
          fornecedores={fornecedores}
          value={form.fornecedorId ?? ''}
          aoMudar={escolhido => mudar({ fornecedorId: escolhido?.id ?? '', fornecedorNome: '' })}
        />
      </CampoForm>
      {!form.fornecedorId && (
        <CampoForm label="Ou o nome de quem não tem cadastro">
          <CampoTexto
            maxLength={200}
            value={form.fornecedorNome}
            aoMudar={fornecedorNome => mudar({ fornecedorNome })}
          />
        </CampoForm>
      )}
      <GradeDoFormulario minimo="8rem">
        <CampoForm label="Valor total" required error={erros.valorTotalCentavos}>
          <CampoDinheiro
            valueCents={form.valorTotalCentavos}
            aoMudar={valorTotalCentavos => mudar({ valorTotalCentavos })}
          />
        </CampoForm>
        <CampoForm label="Entrega (dias)">
          <CampoDeDias value={form.prazoEntregaDias} aoMudar={prazoEntregaDias => mudar({ prazoEntregaDias })} />
        </CampoForm>
        <CampoForm label="Pagamento (dias)" hint="0 é à vista.">
          <CampoDeDias
            placeholder={String(prazoDeCostume ?? 0)}
            value={form.prazoPagamentoDias}
            aoMudar={prazoPagamentoDias => mudar({ prazoPagamentoDias })}
          />
        </CampoForm>
      </GradeDoFormulario>
      <CampoDeAnexo
        arquivoNovo={arquivo}
        aoEscolher={setArquivo}
        textoVazio="O orçamento do fornecedor (PDF ou foto)"
      />
    </JanelaDeAcao>
  )
}
