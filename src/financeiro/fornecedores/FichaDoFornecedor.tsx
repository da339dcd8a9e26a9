/*
 * Shows the window that creates or edits a supplier. Edits gather in a draft, registroDoFornecedor
 * turns the draft into the record, and that record is what gets validated and saved. The payment
 * section depends on the user's right to see bank data, and the same flag shapes the record.
 * Certificate files are the exception to this path: they are stored at once, so the window also
 * follows the live supplier list to show them.
 */
import { X } from 'lucide-react'
import { useFornecedores } from '@/cadastro/useFornecedores'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { useLeitura } from '@/data/leituras/useLeitura'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeDocumentoExistente } from '@/data/ui/pessoas/documentoExistente'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { podeVerDadosBancarios } from '@/sessao/permissoes/direitos'
import { chavePixValida } from '../pix/chavePix'
import { SeletorDeCategoria } from '../plano/seletores'
import { usePlanoDeContas } from '../plano/usePlanoDeContas'
import { lerTrocasDoFornecedor } from '../remessa/chavesTrocadas'
import { normalizarChaveDaRemessa } from '../remessa/pagamentos'
import { CampoDeDias } from './CampoDeDias'
import { CertidoesDoFornecedor } from './CertidoesDoFornecedor'
import { type RascunhoDoFornecedor, registroDoFornecedor } from './registroDoFornecedor'
import type { Fornecedor } from './tipos'

/**
 * Fields that campo can edit as plain text. A field with another type of value needs its own
 * input.
 */
type CampoDeTexto =
  'nome' | 'nomeFantasia' | 'cnpj' | 'contatoNome' | 'email' | 'telefone' | 'chavePix' | 'banco' | 'agencia' | 'conta'

/**
 * Checks and shows the normalised key rather than the typed one, so the user sees what will be
 * sent. An accepted key gives its final form; a rejected one gives the warning followed by the
 * accepted formats; when nothing is left after normalising, the formats appear without the
 * warning.
 */
function dicaDaChave(digitada: string | undefined): string {
  const chave = normalizarChaveDaRemessa(digitada)
  if (chavePixValida(chave)) return `Vai ao banco como ${chave}`
  return `${chave ? 'Assim o banco não aceita. ' : ''}CPF, CNPJ, e-mail, chave aleatória ou celular com o DDD entre parênteses.`
}

/**
 * Adds and removes category ids without keeping any state. The selector's value is fixed, so it
 * works as an adder and the chosen ids appear as buttons beside it. The Set makes a repeated
 * choice harmless: picking B with A and B present still gives A and B.
 */
function Categorias({ ids, mudar }: { ids: string[]; mudar: (ids: string[]) => void }) {
  const { nomeDaCategoria } = usePlanoDeContas()
  return (
    <div className={`${CAMPO_INTEIRO} flex flex-wrap items-end gap-2`}>
      <CampoForm label="O que fornece" className="w-full sm:w-64">
        <SeletorDeCategoria
          value=""
          vazio="Juntar uma categoria"
          aoMudar={id => id && mudar([...new Set([...ids, id])])}
        />
      </CampoForm>
      {ids.map(id => (
        <Botao
          key={id}
          variante="escritorio"
          icone={<X aria-hidden size={14} />}
          aria-label={`Tirar ${nomeDaCategoria(id)}`}
          onClick={() => mudar(ids.filter(outra => outra !== id))}
        >
          {nomeDaCategoria(id)}
        </Botao>
      ))}
    </div>
  )
}

interface Props {
  /**
   * Absent for a new supplier, which decides between adding and updating on save.
   */
  fornecedor?: Fornecedor
  aoFechar: () => void
}

export function FichaDoFornecedor({ fornecedor, aoFechar }: Props) {
  const { ator } = useAuth()
  const { empresasVisiveis } = useEmpresa()
  const { fornecedores } = useFornecedores()
  // A certidão anexada com a ficha aberta aparece nela.
  const guardado = fornecedor && (fornecedores.find(({ id }) => id === fornecedor.id) ?? fornecedor)
  // The draft starts from the supplier the window was opened with, not from the live record in
  // guardado, so later changes in the list do not pass through here.
  const rascunho = useRascunho<RascunhoDoFornecedor>(() => fornecedor ?? {})
  const { form, salvo } = rascunho
  // Spreads the change over the form of the current render. Two calls in the same event would both
  // start from that form and the second would undo the first, so related fields must travel in one
  // change.
  const mudar = (mudanca: RascunhoDoFornecedor) => rascunho.mudar({ ...form, ...mudanca })
  // Whoever registers a new supplier can fill in the payment data. For an existing one the user
  // needs the right to see bank data, and while there is no user the section stays hidden.
  const comPagamento = !fornecedor || (!!ator && podeVerDadosBancarios(ator.role, ator.permissoes, ator.isSuperAdmin))
  const campo = (nome: CampoDeTexto) => (
    <CampoTexto maxLength={200} value={form[nome] ?? ''} aoMudar={texto => mudar({ [nome]: texto })} />
  )

  // The key is null for a new supplier or when payment data is hidden. The non-null assertion in
  // the reader counts on it not running with a null key.
  const trocas = useLeitura((comPagamento && fornecedor?.id) || null, () =>
    lerTrocasDoFornecedor({ fornecedorId: fornecedor!.id }),
  )

  const registro = registroDoFornecedor(form, comPagamento)
  // Validation looks at the record to be saved, not at the raw form. The supplier's own id goes
  // along with the document check so that its existing record can be told from someone else's.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    nome: !registro.nome && 'Informe a razão social.',
    cnpj: mensagemDeDocumentoExistente('fornecedores', registro, fornecedores, fornecedor?.id),
  }))

  // Returns nothing when validation stops it, and the success text otherwise. On an edit, the
  // draft's starting point and its current state pass through the same conversion with the same
  // flag, so what differs between them comes from the edits.
  async function fazer() {
    if (cobrarErros()) return
    if (fornecedor)
      await gravarEdicao('fornecedores', fornecedor.id, registroDoFornecedor(salvo, comPagamento), registro)
    else await addItem('fornecedores', registro)
    return fornecedor ? 'Fornecedor atualizado!' : 'Fornecedor cadastrado!'
  }

  return (
    <JanelaDeAcao
      size="lg"
      title={fornecedor?.nome ?? 'Novo fornecedor'}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar o fornecedor', oQueSeFazia: 'gravar o fornecedor', fazer }}
    >
      <GradeDoFormulario minimo="13rem">
        <CampoForm label="Razão social" required error={erros.nome} className={CAMPO_INTEIRO}>
          {campo('nome')}
        </CampoForm>
        <CampoForm label="Nome fantasia">{campo('nomeFantasia')}</CampoForm>
        <CampoForm label="CNPJ ou CPF" error={erros.cnpj}>
          {campo('cnpj')}
        </CampoForm>
        <CampoForm label="Prazo de pagamento (dias)">
          <CampoDeDias value={form.prazoPagamentoDias} aoMudar={prazoPagamentoDias => mudar({ prazoPagamentoDias })} />
        </CampoForm>
        <CampoForm label="Contato">{campo('contatoNome')}</CampoForm>
        <CampoForm label="E-mail">{campo('email')}</CampoForm>
        <CampoForm label="Telefone">{campo('telefone')}</CampoForm>
        {empresasVisiveis.length > 1 && (
          <CampoForm label="Empresa" hint="O que é de uma só não aparece às outras.">
            <Selecao
              value={form.empresaId ?? ''}
              aoEscolher={empresaId => mudar({ empresaId })}
              vazio="Todas"
              opcoes={empresasVisiveis}
            />
          </CampoForm>
        )}
        <Categorias ids={form.categoriasIds ?? []} mudar={categoriasIds => mudar({ categoriasIds })} />
      </GradeDoFormulario>
      {comPagamento && (
        <SubsecaoDoFormulario titulo="Como pagar">
          {trocas.atual?.valor?.map(troca => (
            <Aviso key={troca}>{troca} Antes de pagar, confirme com o fornecedor, no telefone que já tinha.</Aviso>
          ))}
          <GradeDoFormulario minimo={LARGURA_ESTREITA}>
            <CampoForm label="Chave PIX" hint={dicaDaChave(form.chavePix)} className={CAMPO_INTEIRO}>
              {campo('chavePix')}
            </CampoForm>
            <CampoForm label="Banco">{campo('banco')}</CampoForm>
            <CampoForm label="Agência">{campo('agencia')}</CampoForm>
            <CampoForm label="Conta">{campo('conta')}</CampoForm>
          </GradeDoFormulario>
        </SubsecaoDoFormulario>
      )}
      <SubsecaoDoFormulario
        titulo="Certidões"
        descricao="Marque as que se exigem deste fornecedor: as cotações as conferem."
      >
        <CertidoesDoFornecedor rascunho={form} guardado={guardado} mudar={mudar} />
      </SubsecaoDoFormulario>
      <CampoForm label="Observação">
        <CaixaDeTexto
          rows={2}
          maxLength={2000}
          value={form.observacao ?? ''}
          aoMudar={observacao => mudar({ observacao })}
        />
      </CampoForm>
    </JanelaDeAcao>
  )
}
