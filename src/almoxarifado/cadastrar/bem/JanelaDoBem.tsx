/*
 * Opens the form that registers one or more assets or edits an existing one, then sends their
 * photos and documents. Saving checks the fields, looks for assets with the same serial or IMEI,
 * writes the records and lastly uploads the files, because an upload needs the ids of saved
 * records. A failed upload does not undo the records: the files left over wait in pendente, and
 * the main button turns into sending just those. The window closes when an action returns its
 * success sentence, and null keeps it open.
 */
import { useEffect, useRef, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { porCampo } from '@/data/ui/formulario/errosPorCampo'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { ativosComMesmaSerie, type BemComMesmaSerie } from '../../bens/codigos'
import { acharTipoDoCatalogo, camposDoTipo } from '../../bens/fichaTecnica'
import { ehMaterialDeConsumo, nomeOficialDoTipo } from '../../bens/nomesDeTipo'
import { cadastraBens, editaBens } from '../../bens/quemGravaBens'
import { lugarAlmoxarifado } from '../../bens/vocabulario'
import { useLugaresDoAlmox } from '../../dados/useLugaresDoAlmox'
import type { Ativo, LugarDoBem } from '../../tipos'
import { FotosDoBem } from '../fotos/FotosDoBem'
import type { FotoPreparada } from '../fotos/prepararFoto'
import { type BemComAnexos, enviarArquivos, type TarefaDeEnvio } from './anexos'
import { cadastrarBens } from './cadastrarBens'
import { DocumentosDoBem } from './DocumentosDoBem'
import {
  camposDoAtivo,
  especificacoesDoBem,
  lerSeries,
  pendenciasDoCadastro,
  valoresDoFormulario,
} from './formularioDoBem'
import { CompraEGarantia, Identificacao, OndeEntra, OQueE } from './SecoesDoBem'
import { useTiposDeBem } from './useTiposDeBem'

export interface BensNovos {
  /**
   * The ids that were actually created, which may be fewer than the quantity asked for.
   */
  ids: readonly string[]
  imprimirEtiquetas: boolean
}

interface Props {
  /** Nulo para cadastrar. */
  bem: Ativo | null
  /** Um bem igual, de que o novo parte, já sem o que é só daquele. */
  copiaDe?: Ativo
  aoFechar: () => void
  aoCadastrar?: (novos: BensNovos) => void
}

/** Os arquivos que não subiram; os bens já estão gravados. */
interface EnvioPendente {
  ativos: readonly BemComAnexos[]
  /**
   * Shrinks with each attempt to the files that are still missing.
   */
  tarefas: readonly TarefaDeEnvio[]
  /**
   * Holds what must wait for the last file, and returns the success sentence.
   */
  concluir: () => string
}

export function JanelaDoBem({ bem, copiaDe, aoFechar, aoCadastrar }: Props) {
  const { ator } = useAuth()
  const notificar = useToast()
  // The whole collection is needed to look for repeated serials, so saving waits until carregando
  // is over; with a partial list a repeat could go unnoticed.
  const { data: acervo, carregando } = useCollection('ativos')
  const { postos, clientes, postoPorId } = useLugaresDoAlmox()
  const { nomes, catalogo, camposExtras, consumo } = useTiposDeBem()
  // The asset being edited comes first, then the one to copy from; with neither, the form starts
  // blank.
  const modelo = bem ?? copiaDe ?? null
  // Quantity and serials always start at 1 and empty, even in a copy, since they describe this
  // registration and not the asset it is based on.
  const { form, mudar, alterado, salvo } = useRascunho(() => ({
    ...valoresDoFormulario(modelo),
    especificacoes: especificacoesDoBem(
      modelo,
      camposDoTipo(acharTipoDoCatalogo(modelo?.categoria, catalogo), camposExtras),
    ),
    quantidade: 1,
    textoSeries: '',
  }))
  const [fotos, setFotos] = useState<readonly FotoPreparada[]>([])
  const [documentos, setDocumentos] = useState<readonly TarefaDeEnvio[]>([])
  const [imprimirEtiquetas, setImprimir] = useState(true)
  const [iguais, setIguais] = useState<readonly BemComMesmaSerie<Ativo>[]>([])
  // While this is filled the records already exist, so the main button must not run the
  // registration again: it would create the assets twice.
  const [pendente, setPendente] = useState<EnvioPendente | null>(null)
  const [preparando, setPreparando] = useState(false)
  const [passo, setPasso] = useState('')
  const [erro, setErro] = useState('')
  // The final full stop of the error is cut because the sentence adds its own: "Sem conexão."
  // turns into "Sem conexão. Nada mudou" and not "Sem conexão.. Nada mudou".
  const { gravar, gravando } = useGravacao({
    frase: falha =>
      `Não consegui ${bem ? 'salvar' : 'cadastrar'}: ${(falha instanceof Error && falha.message.replace(/\.$/, '')) || 'falha ao gravar'}. Nada mudou; tente de novo.`,
    mostrarErro: setErro,
  })

  // Type lookup, validation and saving all use this official name, not the text in the form, so
  // they agree on which type the asset has.
  const categoria = nomeOficialDoTipo(form.categoria, nomes)
  const tipo = acharTipoDoCatalogo(categoria, catalogo)
  const campos = camposDoTipo(tipo, camposExtras)
  const { quantidade } = form
  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    porCampo(
      pendenciasDoCadastro(form, {
        categoria,
        consumo: ehMaterialDeConsumo(categoria, consumo),
        editando: !!bem,
        quantidade,
        textoSeries: form.textoSeries,
        agoraISO: hoje(),
      }),
    ),
  )

  // O botão de salvar fica no pé, e o que ele responde pode estar noutra seção do formulário.
  const aviso = useRef<HTMLDivElement>(null)
  // The error and the repeated-serial notice share one ref. With 'nearest', the page does not move
  // when the notice is already in view.
  useEffect(() => {
    if (erro || iguais.length) aviso.current?.scrollIntoView({ block: 'nearest' })
  }, [erro, iguais])

  // The cleanup below is created once and would otherwise see just the first, empty list. This ref
  // hands it the latest photos.
  const fotosAoSair = useRef(fotos)
  useEffect(() => {
    fotosAoSair.current = fotos
  }, [fotos])
  useEffect(
    () => () => {
      // An object URL keeps its image in memory until it is revoked, and the photos still listed
      // are needed for display until the window closes.
      for (const { url } of fotosAoSair.current) URL.revokeObjectURL(url)
    },
    [],
  )

  const series = lerSeries(form.textoSeries, quantidade).series
  // An edit is not checked, as the asset would find itself. A single asset is compared through the
  // whole form. For several, each serial is looked up in turn and the first one with matches ends
  // the search: with A1, B2 and C3, where B2 exists, the result is the matches of B2 and C3 is not
  // looked up.
  function acharIguais(): readonly BemComMesmaSerie<Ativo>[] {
    if (bem) return []
    if (quantidade === 1) return ativosComMesmaSerie(acervo, form)
    return series.map(serie => ativosComMesmaSerie(acervo, { serie })).find(achados => achados.length) ?? []
  }

  /** Nula quando algum arquivo não subiu: a janela fica aberta para tentar de novo. */
  async function subirArquivos(envio: EnvioPendente): Promise<string | null> {
    const { ativos, tarefas, concluir } = envio
    const { falhas, motivo } = await enviarArquivos({ ativos, tarefas, autor: ator, aoAndar: setPasso })
    // Keeps the assets and concluir, but swaps the tasks for those that failed: if 2 of 5 files
    // fail, the next attempt sends 2. When none fail, it is cleared.
    setPendente(falhas.length ? { ...envio, tarefas: falhas } : null)
    // Reached on the first attempt or on a later one, so the final step happens once, after the
    // last file is up.
    if (!falhas.length) return concluir()
    setErro(motivo)
    return null
  }

  async function salvarNovos(tarefas: readonly TarefaDeEnvio[]): Promise<string | null> {
    // A chosen post that is not found in the map leaves this undefined, and the asset then enters
    // the storeroom.
    const posto = form.destinoTipo === 'posto' ? postoPorId.get(form.destinoId) : undefined
    const destino: LugarDoBem = posto ? { tipo: 'posto', id: posto.id, nome: posto.nome } : lugarAlmoxarifado
    // With no post, or a post with an empty client, the value becomes null.
    const clienteId = posto?.clienteId || null
    const dados = camposDoAtivo(form, categoria, form.especificacoes, campos)
    // The number of records may fall short of the quantity, in which case parou holds the reason.
    const { ids, numero, parou } = await cadastrarBens({
      dados,
      quantidade,
      series,
      destino,
      clienteId,
      autor: ator,
      aoAndar: setPasso,
    })
    // A partial registration is reported but does not stop the flow: with 4 of 10 created, the
    // notice says so and the files go to those 4.
    if (parou) notificar(`Entraram ${ids.length} de ${quantidade}. O resto não foi gravado: ${parou}.`, 'error')
    return subirArquivos({
      ativos: ids.map(id => ({ id, clienteId })),
      tarefas,
      // Runs after the uploads, so the parent hears of the new assets when the window is about to
      // close and not while files are still pending.
      concluir() {
        aoCadastrar?.({ ids, imprimirEtiquetas })
        return ids.length === 1 ? `${numero} cadastrado.` : `${ids.length} bens cadastrados, a partir de ${numero}.`
      },
    })
  }

  async function salvarEdicao(ativo: Ativo, tarefas: readonly TarefaDeEnvio[]): Promise<string | null> {
    setPasso('Salvando…')
    // The fields of the type the asset had before the edit. If the category changes, the old and
    // the new type may have different fields, and each side has to be built with its own.
    const camposAntes = camposDoTipo(acharTipoDoCatalogo(ativo.categoria, catalogo), camposExtras)
    // Both versions go through camposDoAtivo, one from salvo and one from the current form, so a
    // difference between them comes from the edit and not from how the values are converted.
    await gravarEdicao(
      'ativos',
      ativo.id,
      camposDoAtivo(salvo, ativo.categoria, salvo.especificacoes, camposAntes),
      camposDoAtivo(form, categoria, form.especificacoes, campos),
    )
    const ativos = [{ id: ativo.id, clienteId: ativo.clienteId ?? null }]
    return subirArquivos({ ativos, tarefas, concluir: () => 'Bem atualizado.' })
  }

  // Shared by the first save and the resending of files. The step text is cleared whether the
  // action succeeds or fails, and the window closes just when there is a sentence to show.
  async function agir(fazer: () => Promise<string | null>) {
    const feito = await gravar(() => fazer().finally(() => setPasso('')))
    if (feito) aoFechar()
  }

  // forcar skips the search for repeated serials, not the validation, so "Cadastrar assim mesmo"
  // still stops at a field with an error.
  async function salvarCadastro(forcar = false) {
    setErro('')
    setIguais([])
    if (cobrarErros()) return
    const repetidos = forcar ? [] : acharIguais()
    // Nothing has been written at this point. The matches are shown, and the registration goes on
    // if the user confirms.
    if (repetidos.length) return setIguais(repetidos)
    // Photos and documents become one list of tasks, photos first. Just the photos carry a
    // miniature, already made when they were prepared.
    const tarefas = [
      ...fotos.map(({ arquivo, miniatura }): TarefaDeEnvio => ({ arquivo, tipo: 'foto', mini: miniatura })),
      ...documentos,
    ]
    await agir(() => (bem ? salvarEdicao(bem, tarefas) : salvarNovos(tarefas)))
  }

  // Merges into the latest draft, so changes from different sections do not overwrite one another.
  const trocar = (mudanca: Partial<typeof form>) => mudar(atual => ({ ...atual, ...mudanca }))
  const daSecao = { form, trocar, erros }
  // A filled line number keeps the asset treated as a line even when the category name lacks
  // "linha", so that number is not hidden after a change of category.
  const ehLinha = categoria.toLowerCase().includes('linha') || !!form.numeroLinha
  const novo = !bem
  // Registering and editing are separate permissions, so a user who may edit but not register can
  // still save here. Without a signed-in user neither is allowed.
  const podeSalvar = !!ator && (novo ? cadastraBens : editaBens)(ator)

  return (
    <FormularioEmJanela
      tipo={bem ? bem.patrimonio : undefined}
      titulo={bem ? `Editar ${bem.categoria}` : 'Cadastrar bem'}
      alterada={alterado || fotos.length + documentos.length > 0}
      aoFechar={aoFechar}
      secoes={[
        { id: 'oque', titulo: 'O que é' },
        { id: 'identificacao', titulo: 'Identificação' },
        ...(novo ? [{ id: 'lugar', titulo: 'Onde entra' }] : []),
        { id: 'compra', titulo: 'Compra e garantia' },
        { id: 'arquivos', titulo: 'Fotos e documentos' },
      ]}
      principal={{
        gravando,
        fazendo: passo || undefined,
        ...(pendente
          ? { rotulo: 'Enviar os arquivos de novo', aoClicar: () => agir(() => subirArquivos(pendente)) }
          : {
              rotulo: novo ? 'Cadastrar' : 'Salvar',
              disabled: !podeSalvar || carregando || preparando,
              // Wrapped so that an argument passed by the button cannot land in forcar, where a
              // click event would count as true and skip the search for repeats.
              aoClicar: () => salvarCadastro(),
            }),
      }}
    >
      {erro && (
        <div ref={aviso}>
          <Aviso gravidade="impede" papel="alert">
            {pendente
              ? `${novo ? 'O cadastro está feito' : 'O bem está salvo'}, mas nem todo arquivo subiu. ${erro}`
              : erro}
          </Aviso>
        </div>
      )}
      <OQueE
        {...daSecao}
        novo={novo}
        nomes={nomes}
        tipo={tipo}
        camposExtras={camposExtras}
        clientes={clientes}
        aoMudarEspecificacao={(chave, valor) =>
          mudar(atual => ({ ...atual, especificacoes: { ...atual.especificacoes, [chave]: valor } }))
        }
      />
      <Identificacao {...daSecao} series={series.length} ehLinha={ehLinha}>
        {iguais.length > 0 && (
          <div ref={aviso}>
            <Aviso
              gravidade="atencao"
              papel="alert"
              acoes={
                <Botao variante="secundario" disabled={gravando} onClick={() => salvarCadastro(true)}>
                  Cadastrar assim mesmo
                </Botao>
              }
            >
              Já existe com {iguais[0]!.campo === 'série' ? 'a mesma série' : 'o mesmo IMEI'}:{' '}
              {iguais
                .slice(0, 3)
                .map(
                  ({ ativo }) =>
                    `${ativo.patrimonio} (${ativo.categoria}${ativo.posseNome ? `, ${ativo.posseNome}` : ''})`,
                )
                .join('; ')}
              .
            </Aviso>
          </div>
        )}
      </Identificacao>
      {novo && (
        <OndeEntra {...daSecao} postos={postos} imprimirEtiquetas={imprimirEtiquetas} aoImprimir={setImprimir} />
      )}
      <CompraEGarantia {...daSecao} />
      <SecaoDoFormulario
        id="arquivos"
        titulo="Fotos e documentos"
        descricao={quantidade > 1 ? 'Valem para todos os bens deste cadastro.' : undefined}
      >
        <FotosDoBem
          fotos={fotos}
          aoMudar={setFotos}
          preparando={preparando}
          aoPreparar={setPreparando}
          disabled={gravando}
        />
        <DocumentosDoBem documentos={documentos} mudar={setDocumentos} disabled={gravando} />
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
