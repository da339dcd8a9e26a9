/*
 * Edits one place of care, or creates one when local is null. The draft starts from the defaults
 * in NOVO combined with the existing record, the fields write to it through campo, and saving
 * sends the merged record together with the original to salvarLocal. Validation reads the same
 * draft, so messages and saved values refer to the same input.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ligarAoFormulario } from '@/data/ui/formulario/ligarAoFormulario'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { errosDoLocal, type LocalDeAtendimento, TIPOS_DE_LOCAL_DE_SAUDE } from './cadastroDeSaude'
import { comoRascunho, JanelaDoCadastro, OPCOES_DE_UF } from './pecas'
import { salvarLocal } from './salvarCadastro'

/**
 * Supplies the starting values and, through keyof typeof NOVO, the names campo accepts. A new text
 * field has to be added here first.
 */
const NOVO = { nome: '', tipo: 'clinica', cnes: '', cidade: '', uf: 'RJ', telefone: '', observacao: '' }

export function JanelaDoLocal({ local, aoFechar }: { local: LocalDeAtendimento | null; aoFechar: () => void }) {
  // The function form builds the draft once, on mount, so later changes to local don't overwrite
  // what is being typed. A record with an empty tipo gets 'clinica' before the draft is made,
  // which leaves the required field filled.
  const [form, mudar] = useState(() => comoRascunho(NOVO, local && { ...local, tipo: local.tipo || NOVO.tipo }))
  const { gravar, gravando } = useGravacao()
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoLocal(form))
  // Binds a field to the draft by name. On saving, the draft is spread over local, so edited
  // values win and properties outside the form keep their stored values.
  const campo = (nome: keyof typeof NOVO) => ligarAoFormulario({ form, mudar }, nome)
  return (
    <JanelaDoCadastro
      titulo={local ? `Editar ${local.nome}` : 'Novo local de atendimento'}
      cobrarErros={cobrarErros}
      aoGravar={() => gravar(() => salvarLocal({ ...local, ...form }, local), 'gravar o local')}
      gravando={gravando}
      aoFechar={aoFechar}
    >
      <CampoForm label="Nome" required error={erros.nome} className={CAMPO_INTEIRO}>
        <CampoTexto {...campo('nome')} maxLength={120} placeholder="Clínica Boa Saúde, UPA do Centro…" />
      </CampoForm>
      <CampoForm label="Tipo" required error={erros.tipo}>
        <Selecao {...campo('tipo')} opcoes={TIPOS_DE_LOCAL_DE_SAUDE} />
      </CampoForm>
      <CampoForm label="CNES" error={erros.cnes} hint="7 números (opcional — a CAT usa).">
        <CampoTexto {...campo('cnes')} inputMode="numeric" />
      </CampoForm>
      <CampoForm label="Cidade">
        <CampoTexto {...campo('cidade')} maxLength={80} />
      </CampoForm>
      <CampoForm label="UF">
        <Selecao {...campo('uf')} buscar vazio="—" opcoes={OPCOES_DE_UF} />
      </CampoForm>
      <CampoForm label="Telefone">
        <CampoTexto {...campo('telefone')} type="tel" maxLength={30} />
      </CampoForm>
      <CampoForm label="Observação" className={CAMPO_INTEIRO}>
        <CaixaDeTexto {...campo('observacao')} rows={2} maxLength={300} />
      </CampoForm>
    </JanelaDoCadastro>
  )
}
