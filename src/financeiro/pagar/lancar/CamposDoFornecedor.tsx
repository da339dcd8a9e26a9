/*
 * Fills the supplier id, name and document of a draft owned by the caller. Picking from the list
 * and registering a new supplier both end in `escolher`, which writes the three fields together so
 * they describe the same supplier. The registration dialog saves the record first and selects it
 * afterwards. Without an id, a free text field appears and changes the name alone.
 */
import { useState } from 'react'
import { useFornecedores } from '@/cadastro/useFornecedores'
import { addItem } from '@/data/gravacao/itens'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { documentoParaGuardar } from '../../fornecedores/registroDoFornecedor'
import type { Fornecedor } from '../../fornecedores/tipos'

/**
 * All optional because it serves both as the slice of the draft and as the patch sent back.
 */
interface DoFornecedor {
  fornecedorId?: string
  fornecedorNome?: string
  fornecedorDocumento?: string
}

type Escolher = (fornecedor: Pick<Fornecedor, 'id' | 'nome' | 'cnpj'>) => void

/**
 * Shares the list with real supplier ids, so it must differ from them. It is caught before the
 * lookup and never reaches the draft.
 */
const NOVO = '+novo'
/**
 * The keys are also the keys of the dialog's state, and their order is the order of the fields.
 */
const CAMPOS = { nome: 'Nome', cnpj: 'CNPJ', telefone: 'Telefone' } as const

function NovoFornecedor(props: { de: DoFornecedor; escolher: Escolher; aoFechar: () => void }) {
  const { fornecedorId, fornecedorNome = '', fornecedorDocumento = '' } = props.de
  // With a supplier already selected, name and document belong to that record, so the new one
  // starts blank. Otherwise what was typed on the expense is carried over. The dialog is mounted
  // at each opening, so this runs afresh.
  const [form, setForm] = useState({
    ...(fornecedorId ? { nome: '', cnpj: '' } : { nome: fornecedorNome, cnpj: fornecedorDocumento }),
    telefone: '',
  })

  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ nome: !form.nome.trim() && 'Informe o nome.' }))

  async function cadastrar() {
    if (cobrarErros()) return
    // Trimmed once and used for both the record and the selection, so the expense shows what was
    // saved.
    const novo = { nome: form.nome.trim(), cnpj: documentoParaGuardar(form.cnpj), telefone: form.telefone.trim() }
    // The id is awaited before `escolher` is called: if the save fails, the expense keeps its
    // previous supplier.
    props.escolher({ ...novo, id: await addItem('fornecedores', { ...novo, ativo: true, documentosExigidos: [] }) })
    return 'Fornecedor cadastrado e selecionado.'
  }

  return (
    <JanelaDeAcao
      title="Novo fornecedor"
      aoFechar={props.aoFechar}
      principal={{ rotulo: 'Cadastrar', oQueSeFazia: 'cadastrar o fornecedor', fazer: cadastrar }}
    >
      {(Object.keys(CAMPOS) as (keyof typeof CAMPOS)[]).map(campo => (
        <CampoForm key={campo} label={CAMPOS[campo]} required={campo === 'nome'} error={campo === 'nome' && erros.nome}>
          <CampoTexto value={form[campo]} aoMudar={texto => setForm({ ...form, [campo]: texto })} />
        </CampoForm>
      ))}
    </JanelaDeAcao>
  )
}

interface Props {
  /**
   * Its id also keeps a deactivated supplier in the list when it is the one selected; a record
   * without `ativo` counts as active.
   */
  form: DoFornecedor
  /**
   * Going back to "Sem cadastro" sends '' for all three fields, clearing the old name and document
   * too.
   */
  mudar: (campos: DoFornecedor) => void
  travado?: boolean
}

/** Do cadastro, cadastrado na hora, ou só pelo nome. */
export function CamposDoFornecedor({ form, mudar, travado }: Props) {
  const { fornecedores } = useFornecedores()
  const [cadastrando, setCadastrando] = useState(false)
  const { fornecedorId = '', fornecedorNome = '' } = form
  const oferecidos = fornecedores.filter(({ id, ativo }) => ativo !== false || id === fornecedorId)
  const escolher: Escolher = ({ id, nome, cnpj = '' }) =>
    mudar({ fornecedorId: id, fornecedorNome: nome, fornecedorDocumento: cnpj })

  return (
    <>
      <CampoForm label="Fornecedor">
        <Selecao
          buscar
          ordenar
          disabled={travado}
          value={fornecedorId}
          onChange={({ target: { value } }) =>
            value === NOVO
              ? setCadastrando(true)
              : escolher(oferecidos.find(um => um.id === value) ?? { id: '', nome: '' })
          }
          vazio="Sem cadastro"
          opcoes={[{ id: NOVO, nome: '+ Cadastrar fornecedor' }, ...oferecidos]}
        />
      </CampoForm>
      {!fornecedorId && (
        <CampoForm label="Nome de quem recebe">
          <CampoTexto
            maxLength={300}
            disabled={travado}
            value={fornecedorNome}
            aoMudar={fornecedorNome => mudar({ fornecedorNome })}
          />
        </CampoForm>
      )}
      {cadastrando && <NovoFornecedor de={form} escolher={escolher} aoFechar={() => setCadastrando(false)} />}
    </>
  )
}
