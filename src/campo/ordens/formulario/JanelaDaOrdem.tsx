import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { agoraEmISO, agoraEmMs, diaNoFuso } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { RodapeDoFormulario } from '@/data/ui/formulario/RodapeDoFormulario'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { postosAtivos } from '@/escalas/jornada/situacaoDoPosto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { papelDoPerfil } from '@/sessao/permissoes/perfil'
import { CampoDeLinhas } from '../../plano/campos'
import type { CampoExtra } from '../../plano/modelosDeOrdem'
import { NATUREZAS } from '../../plano/modelosProntos'
import { DiaEHora } from '../DiaEHora'
import { equipeDoPosto } from '../equipeDoPosto'
import { abrirOrdemNumerada, editarOrdem, idDeOrdemNova } from '../gravarOrdem'
import {
  diasEntreOrdens,
  type ItemDeConferencia,
  MAXIMO_ENTRE_ORDENS,
  type OrdemNova,
  type OrdemServico,
  PRIORIDADES,
} from '../ordemDeServico'
import { abrirFormulario, camposEditados, errosDoFormulario, ordemParaAbrir } from './formularioDaOrdem'
import { type CadastrosDaOrdem, type EscolhasDaOrdem, montarOrdem } from './montarOrdem'
import { useCadastrosDaOrdem } from './useCadastrosDaOrdem'

interface Props {
  /** Nula para abrir uma. */
  ordem: OrdemServico | null
  contratoId?: string
  aoFechar: () => void
  aoSalvar: (id: string) => void
}

export function JanelaDaOrdem(props: Props) {
  const { cadastros, erro } = useCadastrosDaOrdem()
  if (cadastros) return <Formulario {...props} cadastros={cadastros} />
  return (
    <Janela open title="Ordem de serviço" onClose={props.aoFechar}>
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os cadastros da ordem')} />
      ) : (
        <Esqueleto linhas={6} altura="h-11" />
      )}
    </Janela>
  )
}

const SECOES = [
  { id: 'servico', titulo: 'O serviço' },
  { id: 'quando', titulo: 'Quando e quem' },
  { id: 'como', titulo: 'Como se faz' },
  { id: 'conferencia', titulo: 'Conferência e aceite' },
]

/** É função, e não componente, para que o rótulo se ligue ao controle. */
function controleDaResposta(campo: CampoExtra, valor: string, mudar: (valor: string) => void) {
  if (campo.tipo === 'data') return <CampoData value={valor} onChange={mudar} />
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

const itemNovo = (): ItemDeConferencia => ({ id: novoId(), texto: '', obrigatorio: true, feito: false })

function camposDoItem(item: ItemDeConferencia, mudar: (mudanca: Partial<ItemDeConferencia>) => void) {
  return (
    <>
      <CampoForm label="O que se confere" className={CAMPO_INTEIRO}>
        <CampoTexto maxLength={300} value={item.texto} aoMudar={texto => mudar({ texto })} />
      </CampoForm>
      <LinhaDeMarcar checked={item.obrigatorio} onChange={obrigatorio => mudar({ obrigatorio })}>
        Obrigatório
      </LinhaDeMarcar>
    </>
  )
}

type PropsDoFormulario = Props & { cadastros: CadastrosDaOrdem }

function Formulario({ ordem, contratoId = '', cadastros, aoFechar, aoSalvar }: PropsDoFormulario) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  const { data: contas } = useCollection('usuarios')
  const [id] = useState(() => ordem?.id ?? idDeOrdemNova())
  const [escolhas, setEscolhas] = useState<EscolhasDaOrdem>({ contratoId })
  const montar = (com: EscolhasDaOrdem) => abrirFormulario(montarOrdem(com, cadastros, agoraEmMs()))
  const {
    form,
    mudar: trocar,
    salvo,
    alterado,
    recomecar,
  } = useRascunho(() => (ordem ? abrirFormulario(ordem) : montar(escolhas)))
  const { erros, cobrarErros } = useErrosDoFormulario<string>(() => errosDoFormulario(form))
  const mudar = (mudanca: Partial<OrdemNova>) => trocar(antes => ({ ...antes, ...mudanca }))

  async function escolher(mudanca: EscolhasDaOrdem) {
    const refazer =
      !alterado ||
      (await pedirConfirmacao({
        titulo: 'Refazer o preenchimento?',
        mensagem: 'O texto que você mudou nesta ordem volta ao do contrato e do modelo escolhidos.',
        confirmar: 'Refazer',
        cancelar: 'Manter como está',
      }))
    if (!refazer) return
    // Outro contrato ou cliente tem outros postos.
    const trocouDeLugar = mudanca.contratoId !== undefined || mudanca.clienteId !== undefined
    const novas = { ...escolhas, ...(trocouDeLugar && { postoId: '' }), ...mudanca }
    setEscolhas(novas)
    recomecar(montar(novas))
  }

  async function salvar() {
    if (cobrarErros() || !ator) return
    const autor = { uid: ator.uid, nome: ator.nome }
    const gravou = await gravar(async () => {
      const em = agoraEmISO()
      if (ordem) {
        const fato = { em, porUid: autor.uid, por: autor.nome, acao: 'Ordem editada', texto: '' }
        await editarOrdem(id, camposEditados(salvo), camposEditados(form), fato)
        return 'Ordem atualizada.'
      }
      const { numero } = await abrirOrdemNumerada(ordemParaAbrir(form, em, diaNoFuso(em)), autor, '', id)
      return `${numero} aberta.`
    }, 'gravar a ordem')
    if (gravou) aoSalvar(id)
  }

  const responsaveis = contas
    .filter(conta => CAMPO.some(papel => papel === papelDoPerfil(conta)) || conta.id === form.responsavelId)
    .map(({ id, nome }) => ({ id, nome: nome ?? '' }))
  const doPosto = equipeDoPosto(form.postoId, cadastros.lotacoes, cadastros.pessoas, diaNoFuso(agoraEmMs()))
  const daOrdem = new Set(form.equipe.map(({ id }) => id))
  const equipe = [...doPosto, ...form.equipe.filter(({ id, nome }) => nome && !doPosto.some(um => um.id === id))]
  const postos = postosAtivos(cadastros.postos, form.postoId).filter(
    ({ clienteId }) => !form.clienteId || clienteId === form.clienteId,
  )

  return (
    <FormularioEmJanela
      tipo={ordem ? 'Ordem de serviço' : undefined}
      titulo={ordem?.numero ?? 'Nova ordem de serviço'}
      secoes={SECOES}
      alterada={alterado}
      salvando={gravando}
      aoFechar={aoFechar}
      rodape={
        <RodapeDoFormulario
          salvando={gravando}
          rotulo={ordem ? 'Salvar' : 'Abrir a ordem'}
          aoSalvar={() => void salvar()}
        />
      }
    >
      <SecaoDoFormulario
        id="servico"
        titulo="O serviço"
        descricao={ordem ? undefined : 'O resto sai preenchido do contrato, do posto e do modelo.'}
      >
        {!ordem && (
          <GradeDoFormulario>
            <CampoForm label="Contrato">
              <Selecao
                value={form.contratoId}
                aoEscolher={contratoId => void escolher({ contratoId, clienteId: form.clienteId })}
                vazio="Sem contrato"
                buscar
              >
                {cadastros.contratos
                  .filter(({ status, id }) => status !== 'Encerrado' || id === form.contratoId)
                  .map(({ id, numero, clienteId }) => (
                    <option key={id} value={id}>
                      {numero} · {cadastros.clientes.find(cliente => cliente.id === clienteId)?.nome ?? 'sem cliente'}
                    </option>
                  ))}
              </Selecao>
            </CampoForm>
            <CampoForm label="Cliente" required error={erros.clienteId}>
              <Selecao
                value={form.clienteId}
                aoEscolher={clienteId => void escolher({ clienteId, contratoId: '' })}
                vazio="Escolha"
                semOpcoes={SEM_CADASTRO.cliente}
                opcoes={cadastros.clientes}
                ordenar
                buscar
              />
            </CampoForm>
            <CampoForm label="Posto">
              <Selecao
                value={form.postoId}
                aoEscolher={postoId => void escolher({ postoId })}
                vazio="Sem posto"
                opcoes={postos}
                ordenar
              />
            </CampoForm>
            <CampoForm label="Modelo">
              <Selecao
                value={form.modeloId}
                aoEscolher={modeloId => void escolher({ modeloId })}
                opcoes={cadastros.modelos}
              />
            </CampoForm>
          </GradeDoFormulario>
        )}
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
      </SecaoDoFormulario>
      <SecaoDoFormulario id="quando" titulo="Quando e quem">
        <GradeDoFormulario>
          <CampoForm label="Início previsto" required error={erros.inicioPrevisto}>
            <DiaEHora
              rotulo="Início previsto"
              value={form.inicioPrevisto}
              onChange={inicioPrevisto => mudar({ inicioPrevisto })}
            />
          </CampoForm>
          <CampoForm label="Prazo final" required error={erros.fimPrevisto}>
            <DiaEHora rotulo="Prazo final" value={form.fimPrevisto} onChange={fimPrevisto => mudar({ fimPrevisto })} />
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
                  onChange={vai =>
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
        <CampoDeLinhas
          label="Funções"
          itens={form.funcoes}
          mudar={funcoes => mudar({ funcoes })}
          hint="Uma por linha."
        />
      </SecaoDoFormulario>
      <SecaoDoFormulario id="como" titulo="Como se faz">
        <CampoDeLinhas label="Passo a passo" itens={form.instrucoes} mudar={instrucoes => mudar({ instrucoes })} />
        <GradeDoFormulario>
          <CampoDeLinhas label="Riscos" itens={form.riscos} mudar={riscos => mudar({ riscos })} />
          <CampoDeLinhas label="EPI" itens={form.epis} mudar={epis => mudar({ epis })} />
          <CampoDeLinhas label="Material" itens={form.materiais} mudar={materiais => mudar({ materiais })} />
        </GradeDoFormulario>
        <CampoForm label="Garantias">
          <CaixaDeTexto maxLength={2000} value={form.garantias} aoMudar={garantias => mudar({ garantias })} />
        </CampoForm>
        <CampoForm label="Observação">
          <CaixaDeTexto maxLength={2000} value={form.observacao} aoMudar={observacao => mudar({ observacao })} />
        </CampoForm>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="conferencia" titulo="Conferência e aceite">
        <ListaRepetivel
          itens={form.checklist}
          mudar={checklist => mudar({ checklist })}
          novo={itemNovo}
          rotuloDeAdicionar="Adicionar item"
          vazio="Nada a conferir antes de entregar."
          campos={camposDoItem}
          titulo={({ texto }, posicao) => texto || `Item ${posicao}`}
        />
        <div>
          <LinhaDeMarcar checked={form.exigeFotos} onChange={exigeFotos => mudar({ exigeFotos })}>
            Pede ao menos uma foto de depois
          </LinhaDeMarcar>
          <LinhaDeMarcar checked={form.exigeAceite} onChange={exigeAceite => mudar({ exigeAceite })}>
            Pede o aceite do cliente
          </LinhaDeMarcar>
        </div>
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
