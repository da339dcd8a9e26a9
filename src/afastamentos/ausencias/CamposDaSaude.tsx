/*
 * Renders the optional health section of an absence: the CID, who signed the certificate and where
 * the person was seen. It keeps no state; each field reads its value and error from the props
 * under the same key, and reports an edit as a one-key change through mudar. Choosing to register
 * a new professional reveals name, council and number, plus the state of registration unless the
 * council is RMS.
 */
import { UFS } from '@/data/endereco/ufs'
import { compararTexto } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { Opcoes } from '@/data/ui/listas/opcoes'
import {
  type CadastroDeSaude,
  CONSELHOS_DE_SAUDE,
  conselhoEmiteAfastamento,
  rotuloDoProfissional,
} from '../saude/cadastros/cadastroDeSaude'
import { CampoCid } from './CampoCid'
import { PROFISSIONAL_NOVO, type SaudeDigitada } from './saudeDoLancamento'

interface Props {
  saude: SaudeDigitada
  erros: ErrosPorCampo
  mudar: (mudanca: Partial<SaudeDigitada>) => void
  cadastros: readonly CadastroDeSaude[]
  cidsDaPessoa: ReadonlySet<string>
}

export function CamposDaSaude({ saude, erros, mudar, cadastros, cidsDaPessoa }: Props) {
  // An entry without the ativo flag counts as active, since only an explicit false removes it. The
  // filter also yields a new array, so the sort does not reorder the read-only list received from
  // the parent.
  const ativos = cadastros.filter(({ ativo }) => ativo !== false).sort((a, b) => compararTexto(a.nome, b.nome))
  // Filters and maps in one pass: places and professionals whose council cannot issue a leave
  // certificate become an empty array, which flatMap drops.
  const profissionais = ativos.flatMap(um =>
    um.especie === 'profissional' && conselhoEmiteAfastamento(um.conselho)
      ? { id: um.id, nome: rotuloDoProfissional(um) }
      : [],
  )
  const locais = ativos.filter(({ especie }) => especie === 'local')
  const conselhos = CONSELHOS_DE_SAUDE.filter(({ afastamento }) => afastamento)

  // The same key picks the value, the error and the property to change, so a field cannot show one
  // entry and write another. Omitting vazio, as the council does, passes no label for an empty
  // choice.
  const escolha = (campo: keyof SaudeDigitada, label: string, opcoes: Opcoes, vazio?: string) => (
    <CampoForm label={label} error={erros[campo]}>
      <Selecao
        ordenar={false}
        value={saude[campo]}
        aoEscolher={valor => mudar({ [campo]: valor })}
        vazio={vazio}
        opcoes={opcoes}
      />
    </CampoForm>
  )
  const texto = (campo: keyof SaudeDigitada, label: string) => (
    <CampoForm label={label} required error={erros[campo]}>
      <CampoTexto maxLength={120} value={saude[campo]} aoMudar={texto => mudar({ [campo]: texto })} />
    </CampoForm>
  )

  return (
    <SubsecaoDoFormulario titulo="Dados de saúde" descricao="Opcionais. Só o Admin e o RH veem.">
      <GradeDoFormulario>
        <CampoForm label="CID" error={erros.cid} className={CAMPO_INTEIRO}>
          <CampoCid valor={saude.cid} aoMudar={cid => mudar({ cid })} preferidos={cidsDaPessoa} />
        </CampoForm>
        {escolha(
          'profissionalId',
          'Quem assinou',
          [{ id: PROFISSIONAL_NOVO, nome: 'Cadastrar um profissional novo…' }, ...profissionais],
          'Não informado',
        )}
        {escolha('localId', 'Local do atendimento', locais, 'Não informado')}
        {saude.profissionalId === PROFISSIONAL_NOVO && (
          <>
            {texto('nome', 'Nome no carimbo')}
            {escolha('conselho', 'Conselho', conselhos)}
            {texto('numero', 'Número do registro')}
            {saude.conselho !== 'RMS' && escolha('uf', 'UF do registro', UFS, '—')}
          </>
        )}
      </GradeDoFormulario>
    </SubsecaoDoFormulario>
  )
}
