/*
 * Edits or creates a health professional, including the places where they work and the periods in
 * which they coordinate a company's PCMSO. Simple fields live in form, while places and periods
 * have their own states because they are lists; digitado joins the three on each render. That
 * joined value feeds validation, the warning about a changed registration and the save, so the
 * three steps work on the same data. OndeAtende and PeriodosDoPcmso keep no copy of their lists
 * and hand each change back through mudar.
 */
import { type ReactNode, useState } from 'react'
import { compararTexto } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ligarAoFormulario } from '@/data/ui/formulario/ligarAoFormulario'
import {
  BotaoAdicionar,
  BotaoRemover,
  CartaoDeLinha,
  LinhaDeMarcar,
  NotaDoFormulario,
} from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useEmpresa } from '@/sessao/empresa'
import {
  CONSELHOS_DE_SAUDE,
  conselhoEmiteAfastamento,
  errosDoProfissional,
  type LocalDeAtendimento,
  MAXIMO_DE_LOCAIS,
  normalizarProfissional,
  type PeriodoDoPcmso,
  type ProfissionalDeSaude,
} from './cadastroDeSaude'
import { comoRascunho, JanelaDoCadastro, OPCOES_DE_UF } from './pecas'
import { salvarProfissional } from './salvarCadastro'

/**
 * Defines the text fields of the form and their defaults for a new record. locais and pcmso are
 * left out because they are lists with states of their own.
 */
const NOVO = {
  nome: '',
  conselho: 'CRM',
  numero: '',
  uf: 'RJ',
  especialidade: '',
  rqe: '',
  cpf: '',
  telefone: '',
  email: '',
  observacao: '',
}

/**
 * chave exists to identify the row in React. With the index as key, removing the first of three
 * periods would make the remaining cards inherit the state of their neighbours.
 */
type LinhaDoPcmso = PeriodoDoPcmso & { chave: number }

interface PropsDosPeriodos {
  linhas: LinhaDoPcmso[]
  /**
   * Receives a single message: the general PCMSO error comes first, and the one about the end date
   * appears only when the other is absent.
   */
  erro: ReactNode
  mudar: (linhas: LinhaDoPcmso[]) => void
}

function PeriodosDoPcmso({ linhas, erro, mudar }: PropsDosPeriodos) {
  const { empresasVisiveis } = useEmpresa()
  // Finds the row by object identity, so linha has to come from the current linhas; an older copy
  // would match nothing and the change would be lost. The spread keeps chave, so the card isn't
  // remounted while someone types.
  const trocar = (linha: LinhaDoPcmso, mudanca: Partial<PeriodoDoPcmso>) =>
    mudar(linhas.map(outra => (outra === linha ? { ...linha, ...mudanca } : outra)))
  // Takes the last key plus one: after loaded rows 0, 1 and 2 the new one gets 3, and an empty
  // list starts at 1. This stays unique because rows are only appended at the end, which keeps the
  // keys ascending. The null ate starts the period without an end.
  const nova = { chave: (linhas.at(-1)?.chave ?? 0) + 1, empresaId: '', de: '', ate: null }
  return (
    <SubsecaoDoFormulario
      titulo="PCMSO"
      descricao="Quando coordena o programa de saúde ocupacional de uma empresa."
      className={CAMPO_INTEIRO}
    >
      <GrupoForm label="Períodos" error={erro}>
        <div className="flex flex-col gap-2">
          {linhas.map((linha, i) => (
            <CartaoDeLinha
              key={linha.chave}
              titulo={`Período ${i + 1}`}
              acoes={<BotaoRemover rotulo={`Tirar o período ${i + 1}`} onClick={() => mudar(linhas.toSpliced(i, 1))} />}
            >
              <GradeDoFormulario minimo={LARGURA_ESTREITA}>
                <CampoForm label="Empresa" required>
                  <Selecao
                    value={linha.empresaId}
                    aoEscolher={empresaId => trocar(linha, { empresaId })}
                    vazio="Selecione…"
                    opcoes={empresasVisiveis}
                  />
                </CampoForm>
                <CampoForm label="Início" required>
                  <CampoData value={linha.de} aoMudar={de => trocar(linha, { de })} />
                </CampoForm>
                <CampoForm label="Fim">
                  <CampoData value={linha.ate} aoMudar={ate => trocar(linha, { ate })} />
                </CampoForm>
              </GradeDoFormulario>
            </CartaoDeLinha>
          ))}
          <BotaoAdicionar onClick={() => mudar([...linhas, nova])}>Adicionar período</BotaoAdicionar>
        </div>
      </GrupoForm>
    </SubsecaoDoFormulario>
  )
}

interface PropsDosLocais {
  locais: readonly LocalDeAtendimento[]
  marcados: string[]
  mudar: (ids: string[]) => void
}

/**
 * Inactive places are hidden unless already ticked, so an old link stays visible and can be
 * removed. At MAXIMO_DE_LOCAIS the unticked boxes are disabled, while the ticked ones stay enabled
 * to free a slot. The sort acts on the array made by filter, so the readonly prop isn't reordered.
 */
const OndeAtende = ({ locais, marcados, mudar }: PropsDosLocais) => (
  <SubsecaoDoFormulario titulo="Onde atende" className={CAMPO_INTEIRO}>
    <div className="max-h-48 overflow-y-auto px-0.5">
      {locais
        .filter(({ id, ativo }) => ativo !== false || marcados.includes(id))
        .sort((a, b) => compararTexto(a.nome, b.nome))
        .map(({ id, nome }) => (
          <LinhaDeMarcar
            key={id}
            checked={marcados.includes(id)}
            disabled={marcados.length >= MAXIMO_DE_LOCAIS && !marcados.includes(id)}
            aoMudar={marcado => mudar(marcado ? [...marcados, id] : marcados.filter(outro => outro !== id))}
          >
            {nome}
          </LinhaDeMarcar>
        ))}
    </div>
  </SubsecaoDoFormulario>
)

interface Props {
  profissional: ProfissionalDeSaude | null
  locais: readonly LocalDeAtendimento[]
  aoFechar: () => void
}

export function JanelaDoProfissional({ profissional, locais, aoFechar }: Props) {
  // Built once on mount, so a later update of profissional doesn't erase what is being typed.
  const [form, mudar] = useState(() => comoRascunho(NOVO, profissional))
  const [ondeAtende, setOndeAtende] = useState(profissional?.locais ?? [])
  // Stored periods receive their index as the first key, which gives the ascending order that new
  // rows rely on.
  const [pcmso, setPcmso] = useState(() => (profissional?.pcmso ?? []).map((linha, chave) => ({ ...linha, chave })))
  const { gravar, gravando } = useGravacao()
  // Ties a text field to form by its name. For the RMS council the UF field overrides the bound
  // value with a disabled blank and leaves form.uf alone, so going back to another council shows
  // the earlier UF again.
  const campo = (nome: keyof typeof NOVO) => ligarAoFormulario({ form, mudar }, nome)
  // The order matters: form overrides the stored record, then the two list states override its
  // lists. Properties that the window doesn't edit, such as ativo, come through from profissional.
  const digitado = { ...profissional, ...form, locais: ondeAtende, pcmso }
  // Normalising on each render reveals which id the typed data would have. If it differs from the
  // stored one, the note about the old record becoming inactive appears before saving. pronto may
  // be missing, hence the guard before its id is read.
  const { profissional: pronto } = normalizarProfissional(digitado)
  // Checks the data as typed, not the normalised version, and includes the places and periods
  // along with the text fields.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoProfissional(digitado))

  return (
    <JanelaDoCadastro
      titulo={profissional ? `Editar ${profissional.nome}` : 'Novo profissional de saúde'}
      cobrarErros={cobrarErros}
      aoGravar={() => gravar(() => salvarProfissional(digitado, profissional), 'gravar o profissional')}
      gravando={gravando}
      aoFechar={aoFechar}
    >
      <CampoForm label="Nome" required error={erros.nome} className={CAMPO_INTEIRO}>
        <CampoTexto {...campo('nome')} maxLength={120} placeholder="Como está no carimbo" />
      </CampoForm>
      <CampoForm
        label="Conselho"
        required
        error={erros.conselho}
        className={CAMPO_INTEIRO}
        hint={!conselhoEmiteAfastamento(form.conselho) && 'Só CRM, CRO e RMS assinam atestado de afastamento.'}
      >
        <Selecao {...campo('conselho')} opcoes={CONSELHOS_DE_SAUDE} />
      </CampoForm>
      <CampoForm label="Número" required error={erros.numero}>
        <CampoTexto {...campo('numero')} />
      </CampoForm>
      <CampoForm label="UF" required={form.conselho !== 'RMS'} error={erros.uf}>
        <Selecao
          {...campo('uf')}
          {...(form.conselho === 'RMS' && { value: '', disabled: true })}
          buscar
          vazio="—"
          opcoes={OPCOES_DE_UF}
        />
      </CampoForm>
      {profissional && pronto && pronto.id !== profissional.id && (
        <NotaDoFormulario tom="atencao" className={CAMPO_INTEIRO}>
          O registro mudou: o cadastro antigo fica inativo, e os atestados já lançados continuam com o número antigo.
        </NotaDoFormulario>
      )}
      <CampoForm label="Especialidade">
        <CampoTexto {...campo('especialidade')} maxLength={80} />
      </CampoForm>
      <CampoForm label="RQE">
        <CampoTexto {...campo('rqe')} />
      </CampoForm>
      <CampoForm label="CPF" error={erros.cpf}>
        <CampoTexto {...campo('cpf')} inputMode="numeric" />
      </CampoForm>
      <CampoForm label="Telefone">
        <CampoTexto {...campo('telefone')} type="tel" maxLength={30} />
      </CampoForm>
      <CampoForm label="E-mail" error={erros.email} className={CAMPO_INTEIRO}>
        <CampoTexto {...campo('email')} type="email" />
      </CampoForm>
      <CampoForm label="Observação" className={CAMPO_INTEIRO}>
        <CaixaDeTexto {...campo('observacao')} rows={2} maxLength={300} />
      </CampoForm>
      {locais.length > 0 && <OndeAtende locais={locais} marcados={ondeAtende} mudar={setOndeAtende} />}
      <PeriodosDoPcmso linhas={pcmso} erro={erros.pcmso || erros.fimDoPcmso} mudar={setPcmso} />
    </JanelaDoCadastro>
  )
}
