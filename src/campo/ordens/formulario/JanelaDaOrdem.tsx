import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { agoraEmISO, agoraEmMs, diaNoFuso } from '@/data/calendario/fuso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { CampoDeLinhas } from '../../plano/campos'
import { abrirOrdemNumerada, editarOrdem, idDeOrdemNova } from '../gravarOrdem'
import type { ItemDeConferencia, OrdemNova, OrdemServico } from '../ordemDeServico'
import { DeOndeSaiAOrdem } from './DeOndeSaiAOrdem'
import { abrirFormulario, camposEditados, errosDoFormulario, ordemParaAbrir } from './formularioDaOrdem'
import { type CadastrosDaOrdem, type EscolhasDaOrdem, montarOrdem } from './montarOrdem'
import { OQueSeFaz } from './OQueSeFaz'
import { QuandoEQuem } from './QuandoEQuem'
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
    <Janela open title="Ordem de serviço" aoFechar={props.aoFechar}>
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

const itemNovo = (): ItemDeConferencia => ({ id: novoId(), texto: '', obrigatorio: true, feito: false })

function camposDoItem(item: ItemDeConferencia, mudar: (mudanca: Partial<ItemDeConferencia>) => void) {
  return (
    <>
      <CampoForm label="O que se confere" className={CAMPO_INTEIRO}>
        <CampoTexto maxLength={300} value={item.texto} aoMudar={texto => mudar({ texto })} />
      </CampoForm>
      <LinhaDeMarcar checked={item.obrigatorio} aoMudar={obrigatorio => mudar({ obrigatorio })}>
        Obrigatório
      </LinhaDeMarcar>
    </>
  )
}

type PropsDoFormulario = Props & { cadastros: CadastrosDaOrdem }

function Formulario({ ordem, contratoId = '', cadastros, aoFechar, aoSalvar }: PropsDoFormulario) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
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
    const { postoId, ...resto } = escolhas
    const novas = { ...resto, ...(!trocouDeLugar && postoId !== undefined && { postoId }), ...mudanca }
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

  return (
    <FormularioEmJanela
      tipo={ordem ? 'Ordem de serviço' : undefined}
      titulo={ordem?.numero ?? 'Nova ordem de serviço'}
      secoes={SECOES}
      alterada={alterado}
      aoFechar={aoFechar}
      principal={{ rotulo: ordem ? 'Salvar' : 'Abrir a ordem', gravando, aoClicar: salvar }}
    >
      <SecaoDoFormulario
        id="servico"
        titulo="O serviço"
        descricao={ordem ? undefined : 'O resto sai preenchido do contrato, do posto e do modelo.'}
      >
        {!ordem && (
          <DeOndeSaiAOrdem
            form={form}
            cadastros={cadastros}
            erros={erros}
            escolher={mudanca => void escolher(mudanca)}
          />
        )}
        <OQueSeFaz form={form} erros={erros} mudar={mudar} />
      </SecaoDoFormulario>
      <SecaoDoFormulario id="quando" titulo="Quando e quem">
        <QuandoEQuem form={form} cadastros={cadastros} erros={erros} mudar={mudar} />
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
          <LinhaDeMarcar checked={form.exigeFotos} aoMudar={exigeFotos => mudar({ exigeFotos })}>
            Pede ao menos uma foto de depois
          </LinhaDeMarcar>
          <LinhaDeMarcar checked={form.exigeAceite} aoMudar={exigeAceite => mudar({ exigeAceite })}>
            Pede o aceite do cliente
          </LinhaDeMarcar>
        </div>
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
