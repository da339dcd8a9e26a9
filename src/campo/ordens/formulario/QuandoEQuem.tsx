import { agoraEmMs, diaNoFuso } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { papelDoPerfil } from '@/sessao/permissoes/perfil'
import { CampoDeLinhas } from '../../plano/campos'
import { DiaEHora } from '../DiaEHora'
import { equipeDoPosto } from '../equipeDoPosto'
import { diasEntreOrdens, MAXIMO_ENTRE_ORDENS, type OrdemNova } from '../ordemDeServico'
import type { CadastrosDaOrdem } from './montarOrdem'

interface Props {
  form: OrdemNova
  cadastros: CadastrosDaOrdem
  erros: ErrosPorCampo
  mudar: (mudanca: Partial<OrdemNova>) => void
}

export function QuandoEQuem({ form, cadastros, erros, mudar }: Props) {
  const { data: contas } = useCollection('usuarios')
  const responsaveis = contas
    .filter(conta => CAMPO.some(papel => papel === papelDoPerfil(conta)) || conta.id === form.responsavelId)
    .map(({ id, nome }) => ({ id, nome: nome ?? '' }))
  const doPosto = equipeDoPosto(form.postoId, cadastros.lotacoes, cadastros.pessoas, diaNoFuso(agoraEmMs()))
  const daOrdem = new Set(form.equipe.map(({ id }) => id))
  const equipe = [...doPosto, ...form.equipe.filter(({ id, nome }) => nome && !doPosto.some(um => um.id === id))]

  return (
    <>
      <GradeDoFormulario>
        <CampoForm label="Início previsto" required error={erros.inicioPrevisto}>
          <DiaEHora
            rotulo="Início previsto"
            value={form.inicioPrevisto}
            aoMudar={inicioPrevisto => mudar({ inicioPrevisto })}
          />
        </CampoForm>
        <CampoForm label="Prazo final" required error={erros.fimPrevisto}>
          <DiaEHora rotulo="Prazo final" value={form.fimPrevisto} aoMudar={fimPrevisto => mudar({ fimPrevisto })} />
        </CampoForm>
        <CampoForm label="Repetir a cada (dias)" hint="Ao concluir, a próxima ordem se abre sozinha.">
          <CampoTexto
            type="number"
            min={0}
            max={MAXIMO_ENTRE_ORDENS}
            step={1}
            value={form.recorrenciaDias ?? ''}
            aoMudar={texto => mudar({ recorrenciaDias: diasEntreOrdens(Number(texto)) })}
          />
        </CampoForm>
        <CampoForm label="Responsável" hint="Sem ninguém, é de quem a iniciar.">
          <Selecao
            value={form.responsavelId}
            aoEscolher={responsavelId =>
              mudar({
                responsavelId,
                responsavelNome: responsaveis.find(({ id }) => id === responsavelId)?.nome ?? '',
              })
            }
            vazio="Ninguém ainda"
            opcoes={responsaveis}
            ordenar
          />
        </CampoForm>
      </GradeDoFormulario>
      {equipe.length > 0 && (
        <GrupoForm label="Equipe">
          <div className="max-h-64 overflow-y-auto">
            {equipe.map(pessoa => (
              <LinhaDeMarcar
                key={pessoa.id}
                checked={daOrdem.has(pessoa.id)}
                aoMudar={vai =>
                  mudar({ equipe: vai ? [...form.equipe, pessoa] : form.equipe.filter(({ id }) => id !== pessoa.id) })
                }
                detalhe={pessoa.funcao}
              >
                {pessoa.nome}
              </LinhaDeMarcar>
            ))}
          </div>
        </GrupoForm>
      )}
      <CampoDeLinhas label="Funções" itens={form.funcoes} mudar={funcoes => mudar({ funcoes })} hint="Uma por linha." />
    </>
  )
}
