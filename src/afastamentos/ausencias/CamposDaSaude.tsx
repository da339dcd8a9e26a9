import { UFS } from '@/data/endereco/ufs'
import { compararTexto } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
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

type Opcao = readonly [valor: string, rotulo: string]

export function CamposDaSaude({ saude, erros, mudar, cadastros, cidsDaPessoa }: Props) {
  const ativos = cadastros.filter(({ ativo }) => ativo !== false).sort((a, b) => compararTexto(a.nome, b.nome))
  const profissionais = ativos.flatMap((um): Opcao[] =>
    um.especie === 'profissional' && conselhoEmiteAfastamento(um.conselho) ? [[um.id, rotuloDoProfissional(um)]] : [],
  )
  const locais = ativos.filter(({ especie }) => especie === 'local').map(({ id, nome }): Opcao => [id, nome])
  const conselhos = CONSELHOS_DE_SAUDE.filter(({ afastamento }) => afastamento).map((c): Opcao => [c.valor, c.rotulo])

  const escolha = (campo: keyof SaudeDigitada, label: string, opcoes: readonly Opcao[]) => (
    <CampoForm label={label} error={erros[campo]}>
      <Selecao ordenar={false} value={saude[campo]} aoEscolher={valor => mudar({ [campo]: valor })}>
        {opcoes.map(([valor, rotulo]) => (
          <option key={valor} value={valor}>
            {rotulo}
          </option>
        ))}
      </Selecao>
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
        {escolha('profissionalId', 'Quem assinou', [
          ['', 'Não informado'],
          [PROFISSIONAL_NOVO, 'Cadastrar um profissional novo…'],
          ...profissionais,
        ])}
        {escolha('localId', 'Local do atendimento', [['', 'Não informado'], ...locais])}
        {saude.profissionalId === PROFISSIONAL_NOVO && (
          <>
            {texto('nome', 'Nome no carimbo')}
            {escolha('conselho', 'Conselho', conselhos)}
            {texto('numero', 'Número do registro')}
            {saude.conselho !== 'RMS' &&
              escolha('uf', 'UF do registro', [['', '—'], ...UFS.map((uf): Opcao => [uf, uf])])}
          </>
        )}
      </GradeDoFormulario>
    </SubsecaoDoFormulario>
  )
}
