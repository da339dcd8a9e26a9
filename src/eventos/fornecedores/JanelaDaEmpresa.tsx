/*
 * Provides the window that registers a supplier company or edits an existing one, depending on
 * whether `empresa` is null. `doFormulario` turns the stored record into masked text for the
 * fields, and `paraGravar` takes it back to the stored shape. Saving checks the errors, writes
 * through `gravar` and closes the window only on success. The token generator is exported because
 * the company card also uses it to change a link.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { cnpjValido, formatarCnpj, limparDocumento } from '@/data/texto/documento'
import { mascaraDeTelefone, semMascaraDeTelefone } from '@/data/texto/telefone'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import type { Terceiro } from '../tipos'

/**
 * Missing fields and a null company become empty strings, so each field starts with text to show
 * and the same form serves both registering and editing.
 */
const doFormulario = (empresa: Terceiro | null) => ({
  nome: empresa?.nome ?? '',
  cnpj: formatarCnpj(empresa?.cnpj),
  servico: empresa?.servico ?? '',
  responsavelNome: empresa?.responsavelNome ?? '',
  responsavelTelefone: mascaraDeTelefone(empresa?.responsavelTelefone ?? ''),
  responsavelEmail: empresa?.responsavelEmail ?? '',
})

type Formulario = ReturnType<typeof doFormulario>

/**
 * Undoes the masks and trims the free text: ' Som & Luz ' is stored as 'Som & Luz'. It leaves out
 * `ativo` and `linkToken`, so editing a company neither reactivates it nor changes its link.
 */
const paraGravar = (form: Formulario) => ({
  nome: form.nome.trim(),
  cnpj: limparDocumento(form.cnpj),
  servico: form.servico.trim(),
  responsavelNome: form.responsavelNome.trim(),
  responsavelTelefone: semMascaraDeTelefone(form.responsavelTelefone),
  responsavelEmail: form.responsavelEmail.trim(),
})

/** Trinta e dois algarismos hexadecimais: quem tem o endereço cuida da equipe da empresa. */
export const tokenDaEquipe = (): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), byte => byte.toString(16).padStart(2, '0')).join('')

interface Props {
  empresa: Terceiro | null
  aoFechar: () => void
}

/**
 * The page gives this window a key made from the company id, so switching to another company
 * mounts it afresh with its own draft.
 */
export function JanelaDaEmpresa({ empresa, aoFechar }: Props) {
  const { form, mudar, salvo, alterado } = useRascunho(() => doFormulario(empresa))
  // `false` means no error. The name is measured after trimming, so 'A ' counts as 1 and is
  // refused. The CNPJ is optional: blank passes, and the validity check applies only once
  // something is typed.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    nome: form.nome.trim().length < 2 && 'Escreva o nome da empresa.',
    cnpj: !!form.cnpj.trim() && !cnpjValido(form.cnpj) && 'CNPJ inválido — confira os números.',
  }))
  const { gravar, gravando } = useGravacao()
  // Merges into the latest draft instead of the one captured by the render, so successive changes
  // to different fields do not overwrite each other.
  const campo = (mudanca: Partial<Formulario>) => mudar(antes => ({ ...antes, ...mudanca }))

  async function salvar() {
    if (cobrarErros()) return
    // Taken once, so a new company gets identical `criadoEm` and `atualizadoEm`.
    const agora = agoraEmISO()
    const feito = await gravar(async () => {
      if (empresa) {
        const atualizadoEm = agora
        // The draft's starting point and its current state both pass through `paraGravar`, so
        // masks and stray spaces do not look like edits. The timestamp goes only into the new
        // side.
        await gravarEdicao('terceiros', empresa.id, paraGravar(salvo), { ...paraGravar(form), atualizadoEm })
        return 'Empresa atualizada.'
      }
      // A new company is born active and with its link token, so the link can be copied from the
      // card right after saving.
      const nova = { ativo: true, linkToken: tokenDaEquipe(), criadoEm: agora, atualizadoEm: agora }
      await addItem('terceiros', { ...paraGravar(form), ...nova })
      return 'Empresa cadastrada — copie o link e mande ao responsável.'
    }, 'salvar a empresa')
    // When the write does not succeed the window stays open with the typed data.
    if (feito) aoFechar()
  }

  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterado}
      secoes={[]}
      titulo={empresa?.nome || 'Novo fornecedor'}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <GradeDoFormulario>
        <CampoForm label="Nome da empresa" required error={erros.nome} className={CAMPO_INTEIRO}>
          <CampoTexto maxLength={160} value={form.nome} aoMudar={nome => campo({ nome })} />
        </CampoForm>
        <CampoForm label="CNPJ" error={erros.cnpj}>
          <CampoTexto value={form.cnpj} aoMudar={cnpj => campo({ cnpj: formatarCnpj(cnpj) })} />
        </CampoForm>
        <CampoForm label="Serviço" hint="Som, bar, limpeza…">
          <CampoTexto maxLength={120} value={form.servico} aoMudar={servico => campo({ servico })} />
        </CampoForm>
        <CampoForm label="Responsável">
          <CampoTexto
            maxLength={160}
            value={form.responsavelNome}
            aoMudar={responsavelNome => campo({ responsavelNome })}
          />
        </CampoForm>
        <CampoForm label="Telefone do responsável">
          <CampoTexto
            type="tel"
            value={form.responsavelTelefone}
            aoMudar={telefone => campo({ responsavelTelefone: mascaraDeTelefone(telefone) })}
          />
        </CampoForm>
        <CampoForm label="E-mail do responsável" className={CAMPO_INTEIRO}>
          <CampoTexto
            type="email"
            maxLength={160}
            value={form.responsavelEmail}
            aoMudar={responsavelEmail => campo({ responsavelEmail })}
          />
        </CampoForm>
      </GradeDoFormulario>
    </FormularioEmJanela>
  )
}
