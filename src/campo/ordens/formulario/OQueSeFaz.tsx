import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import type { CampoExtra } from '../../plano/modelosDeOrdem'
import { NATUREZAS } from '../../plano/modelosProntos'
import { type OrdemNova, PRIORIDADES } from '../ordemDeServico'

/** É função, e não componente, para que o rótulo se ligue ao controle. */
function controleDaResposta(campo: CampoExtra, valor: string, mudar: (valor: string) => void) {
  if (campo.tipo === 'data') return <CampoData value={valor} aoMudar={mudar} />
  if (campo.tipo === 'sim-nao' || campo.tipo === 'escolha')
    return (
      <Selecao
        value={valor}
        aoEscolher={mudar}
        vazio="Escolha"
        opcoes={campo.tipo === 'escolha' ? campo.opcoes : ['Sim', 'Não']}
      />
    )
  return <CampoTexto inputMode={campo.tipo === 'numero' ? 'decimal' : undefined} value={valor} aoMudar={mudar} />
}

interface Props {
  form: OrdemNova
  erros: ErrosPorCampo
  mudar: (mudanca: Partial<OrdemNova>) => void
}

export function OQueSeFaz({ form, erros, mudar }: Props) {
  return (
    <GradeDoFormulario>
      <CampoForm label="Título" required error={erros.titulo} className={CAMPO_INTEIRO}>
        <CampoTexto maxLength={200} value={form.titulo} aoMudar={titulo => mudar({ titulo })} />
      </CampoForm>
      <CampoForm label="O que será feito" required error={erros.escopo} className={CAMPO_INTEIRO}>
        <CaixaDeTexto rows={4} maxLength={5000} value={form.escopo} aoMudar={escopo => mudar({ escopo })} />
      </CampoForm>
      <CampoForm label="Local do serviço" required error={erros.local} className={CAMPO_INTEIRO}>
        <CampoTexto maxLength={400} value={form.local} aoMudar={local => mudar({ local })} />
      </CampoForm>
      <CampoForm label="Contato no local">
        <CampoTexto
          maxLength={120}
          value={form.contato.nome}
          aoMudar={nome => mudar({ contato: { ...form.contato, nome } })}
        />
      </CampoForm>
      <CampoForm label="Cargo do contato">
        <CampoTexto
          maxLength={120}
          value={form.contato.cargo}
          aoMudar={cargo => mudar({ contato: { ...form.contato, cargo } })}
        />
      </CampoForm>
      <CampoForm label="Espécie de serviço">
        <Selecao value={form.natureza} aoEscolher={natureza => mudar({ natureza })} opcoes={NATUREZAS} />
      </CampoForm>
      <CampoForm label="Prioridade">
        <Selecao value={form.prioridade} aoEscolher={prioridade => mudar({ prioridade })} opcoes={PRIORIDADES} />
      </CampoForm>
      {form.campos.map(campo => (
        <CampoForm
          key={campo.id}
          label={campo.rotulo}
          required={campo.obrigatorio}
          error={erros[`resposta:${campo.id}`]}
        >
          {controleDaResposta(campo, form.respostas[campo.id] ?? '', valor =>
            mudar({ respostas: { ...form.respostas, [campo.id]: valor } }),
          )}
        </CampoForm>
      ))}
    </GradeDoFormulario>
  )
}
