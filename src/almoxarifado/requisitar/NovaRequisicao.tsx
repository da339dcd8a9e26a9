/*
 * Composes a new requisition in a drawer and sends it for approval. The whole form is a single
 * draft that starts from VAZIO, and each field writes its part through trocar; the cart and the
 * kits both edit the same linhas. Changing the destination also revises the sizes in those lines.
 * Sending runs in order through cobrarErros, gravar and aoCriar, and each step happens only if the
 * one before it went well.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { useDestinosDoAlmoxarifado } from '../movimentar/useDestinosDoAlmoxarifado'
import { chamarAlmoxarifado, destinoDoAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { problemaDaLinha } from '../saldos/conferirDocumento'
import { novaChaveDoDocumento } from '../saldos/filaDeDocumentos'
import { localCentralDoAlmoxarifado } from '../saldos/locais'
import { MOTIVOS_DE_SAIDA } from '../saldos/vocabulario'
import type { DestinoDoAlmoxarifado } from '../tiposDoMaterial'
import { CarrinhoDaRequisicao, campoDoPedido } from './CarrinhoDaRequisicao'
import { type LinhaPedida, paraOutraPessoa } from './carrinho'
import { EscolhaDoDestino } from './EscolhaDoDestino'
import { KitsDaRequisicao } from './KitsDaRequisicao'

interface PedidoNovo {
  localId: string
  destino: DestinoDoAlmoxarifado | null
  motivo: string
  urgente: boolean
  /**
   * Empty while no day is chosen; it is sent as null.
   */
  precisaEm: string
  observacao: string
  linhas: readonly LinhaPedida[]
}

const VAZIO: PedidoNovo = {
  localId: localCentralDoAlmoxarifado.id,
  destino: null,
  motivo: '',
  urgente: false,
  precisaEm: '',
  observacao: '',
  linhas: [],
}
/**
 * The motive 'requisicao' is taken out of the choices, so the user has to name a more specific
 * one.
 */
const MOTIVOS = MOTIVOS_DE_SAIDA.filter(({ valor }) => valor !== 'requisicao')

interface Props {
  cadastro: CadastroDoAlmox
  aoFechar: () => void
  aoCriar: (requisicaoId: string) => void
}

export function NovaRequisicao({ cadastro, aoFechar, aoCriar }: Props) {
  const { locais, itensPorId, saldos, tamanhosPorPessoa } = cadastro
  const destinos = useDestinosDoAlmoxarifado()
  const { form, mudar, alterado } = useRascunho(() => VAZIO)
  // Made once per opening of the drawer, since the function is passed as the initialiser. A second
  // try after a failure therefore carries the same key as the first; making it inside
  // enviarRequisicao would give each try a new one.
  const [chave] = useState(novaChaveDoDocumento)
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({
    // An error with an empty message falls back to the general sentence, so the notice is not left
    // blank.
    frase: falha => (falha as Error).message || 'Não consegui enviar a requisição.',
    mostrarErro: setErro,
  })
  const { destino, linhas, localId } = form
  // Merges into the draft that mudar hands over, not into the form of this render, so a partial
  // change does not bring back older values of the other fields.
  const trocar = (campos: Partial<PedidoNovo>) => mudar(atual => ({ ...atual, ...campos }))
  // Only a person has measurements; a post, or no destination, gives undefined. On a change,
  // paraOutraPessoa receives the measurements before and after: a line in M that matched the old
  // suggestion is worked out again from the new ones, while a line in G that did not match keeps
  // its G.
  const medidasDe = (quem: DestinoDoAlmoxarifado | null) =>
    quem?.tipo === 'pessoa' ? tamanhosPorPessoa.get(quem.funcionarioId) : undefined
  const medidas = medidasDe(destino)

  // Each field's key holds its message or a value that means no error. Every line gets its own key
  // from campoDoPedido, and the full map goes to the cart. A quantity that could not be read is
  // checked as 0. Lines are checked against the chosen location, so changing it can change their
  // errors. For the needed day, today passes and only an earlier day fails.
  const { erros, cobrarErros } = useErrosDoFormulario<string>(() => ({
    destino: !destino && 'Escolha para quem é o material.',
    linhas: !linhas.length && 'Inclua ao menos um item.',
    ...Object.fromEntries(
      linhas.map(linha => [
        campoDoPedido(linha),
        problemaDaLinha({ ...linha, quantidade: linha.quantidade ?? 0 }, { itens: itensPorId, saldos }, { localId }),
      ]),
    ),
    motivo: !form.motivo && 'Escolha o motivo.',
    precisaEm: !!form.precisaEm && form.precisaEm < hoje() && 'O dia em que se precisa já passou.',
  }))

  async function enviarRequisicao() {
    // The destination is already demanded by the checks; testing it again also tells TypeScript
    // that it is not null in the request below.
    if (cobrarErros() || !destino) return
    // The callback given to gravar must return the success sentence, so the new id leaves it
    // through this variable. It is read only when feito is truthy, by which time it has been
    // filled.
    let criada = ''
    const feito = await gravar(async () => {
      const { id, numero } = await chamarAlmoxarifado({
        acao: 'requisicaoCriar',
        chave,
        requisicao: {
          localId,
          destino: destinoDoAlmoxarifado(destino),
          motivo: form.motivo,
          prioridade: form.urgente ? 'urgente' : 'normal',
          precisaEm: form.precisaEm || null,
          observacao: form.observacao.trim() || null,
          linhas: linhas.map(({ itemId, tamanho, quantidade }) => ({ itemId, tamanho, quantidade: quantidade ?? 0 })),
        },
      })
      criada = id
      return `Requisição ${numero} enviada para aprovação.`
    })
    if (feito) aoCriar(criada)
  }

  return (
    <Gaveta
      aberto
      titulo="Nova requisição"
      subtitulo="Peça o material; quem cuida do almoxarifado aprova e entrega."
      largura="max-w-[44rem]"
      alterada={alterado}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Enviar', fazendo: 'Enviando…', gravando, aoClicar: enviarRequisicao }}
    >
      <div className="flex flex-col gap-5">
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
        <GrupoForm label="Para quem é" required error={erros.destino}>
          <EscolhaDoDestino
            destinos={destinos}
            valor={destino}
            aoMudar={novo =>
              trocar({ destino: novo, linhas: paraOutraPessoa(linhas, itensPorId, medidas, medidasDe(novo)) })
            }
          />
        </GrupoForm>
        {locais.length > 1 && (
          <CampoForm label="Sai de">
            <Selecao value={localId} opcoes={locais} aoEscolher={novo => trocar({ localId: novo })} />
          </CampoForm>
        )}
        <GrupoForm label="Itens" required error={erros.linhas}>
          <div className="flex flex-col gap-2">
            <CarrinhoDaRequisicao
              linhas={linhas}
              aoMudar={novas => trocar({ linhas: novas })}
              cadastro={cadastro}
              localId={localId}
              medidas={medidas}
              erros={erros}
            />
            <KitsDaRequisicao
              linhas={linhas}
              aoMudar={novas => trocar({ linhas: novas })}
              itensPorId={itensPorId}
              medidas={medidas}
            />
          </div>
        </GrupoForm>
        <GradeDoFormulario>
          <CampoForm label="Motivo" required error={erros.motivo}>
            <Selecao value={form.motivo} vazio="Escolha" opcoes={MOTIVOS} aoEscolher={motivo => trocar({ motivo })} />
          </CampoForm>
          <CampoForm label="Precisa em" error={erros.precisaEm}>
            <CampoData min={hoje()} value={form.precisaEm} aoMudar={precisaEm => trocar({ precisaEm })} />
          </CampoForm>
        </GradeDoFormulario>
        <LinhaDeMarcar checked={form.urgente} aoMudar={urgente => trocar({ urgente })}>
          É urgente
        </LinhaDeMarcar>
        <CampoForm label="Observação">
          <CaixaDeTexto
            rows={3}
            maxLength={2000}
            value={form.observacao}
            aoMudar={observacao => trocar({ observacao })}
          />
        </CampoForm>
      </div>
    </Gaveta>
  )
}
