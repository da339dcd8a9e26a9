/*
 * Holds the state of a new signature document and moves it through the steps until the server
 * answers. The draft is shared with the file hook and the text model hook, which both update it
 * through setRascunho. Moving forward first checks what earlier steps lack, then either generates
 * the model's document or searches the PDFs for places to put fields. Sending turns the draft into
 * a request and pairs it with a key that stays the same while the request does.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useRef, useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { prazoDoDocumento } from '../ajustes/config'
import { posicionarCampos, type ResultadoDoPosicionamento } from '../campos/posicionarCampos'
import { textoDasPaginas } from '../campos/textoDasPaginas'
import { clienteDeAssinaturas } from '../cliente'
import { mensagemDoServidorDeAssinaturas } from '../envelope/mensagemDoServidor'
import { novoIdLocal, pedidoDoEnvelope } from '../envelope/pedido'
import { assinaPelaEmpresa } from '../envelope/situacao'
import type { AssinaturasConfig, ModeloDeAssinatura, PessoaDoEnvio, ResultadoDoEnvio } from '../tipos'
import { camposDoPapel, comModelo, papeisPorPreencher, pessoasParaPosicionar } from './modeloNoEnvio'
import type { Capacidades } from './pessoaDoEnvio'
import { numerarPessoas } from './pessoasDoEnvio'
import {
  arquivosPorPosicionar,
  chaveDoArquivo,
  PASSO,
  PASSOS,
  problemasDoPasso,
  type RascunhoDoEnvio,
} from './rascunho'
import { useArquivosDoEnvio } from './useArquivosDoEnvio'
import { useDocumentoDoModelo } from './useDocumentoDoModelo'

export type NotaDosCampos = Pick<ResultadoDoPosicionamento, 'linhas' | 'tom'>

const fraseDoEnvio = (erro: unknown, oQueSeFazia: string): string =>
  mensagemDoServidorDeAssinaturas(erro, mensagemDeErro(erro, oQueSeFazia))

interface Opcoes {
  inicial: RascunhoDoEnvio
  modelos: readonly ModeloDeAssinatura[]
  config: AssinaturasConfig
  capacidades: Capacidades
}

/** O documento novo, do primeiro passo à resposta do servidor. */
export function useNovoDocumento({ inicial, modelos, config, capacidades }: Opcoes) {
  const [rascunho, setRascunho] = useState(inicial)
  const [passo, setPasso] = useState(0)
  const [tituloEditado, setTituloEditado] = useState(!!inicial.titulo)
  // A draft that arrives with files keeps its deadline; changing the type will not recalculate it.
  const [prazoEditado, setPrazoEditado] = useState(!!inicial.arquivos.length)
  // A draft that already has people is not asked for the company's signature.
  const [semEmpresa, setSemEmpresa] = useState(inicial.pessoas.length > 0)
  const [cobrado, setCobrado] = useState(false)
  const [posicionados, setPosicionados] = useState<ReadonlySet<string>>(new Set())
  const [posicionando, setPosicionando] = useState(false)
  const [notas, setNotas] = useState<Record<string, NotaDosCampos | undefined>>({})
  const [erroDoEnvio, setErroDoEnvio] = useState('')
  const [resultado, setResultado] = useState<ResultadoDoEnvio | null>(null)
  const { gravar, gravando } = useGravacao({ frase: fraseDoEnvio, mostrarErro: setErroDoEnvio })
  const arquivos = useArquivosDoEnvio({ rascunho, mudar: setRascunho, tituloEditado })
  const [livres, setLivres] = useState<Record<string, string>>({})
  const pedidoFeito = useRef({ pedido: '', chave: '' })
  const modelo = modelos.find(({ id }) => id === rascunho.modeloId) ?? null
  const deTexto = modelo?.tipo === 'texto'

  function mudar(mudanca: Partial<RascunhoDoEnvio>) {
    // Only changes made through mudar count as edits. Titles filled in by the file and model hooks
    // use setRascunho directly, so they can still be replaced automatically.
    if (mudanca.titulo !== undefined) setTituloEditado(true)
    if (mudanca.prazoDias !== undefined) setPrazoEditado(true)
    setRascunho(atual => {
      const novo = { ...atual, ...mudanca }
      const mudouOTipo = novo.modo !== atual.modo || novo.tipoDocumento !== atual.tipoDocumento
      return mudouOTipo && !prazoEditado ? { ...novo, prazoDias: prazoDoDocumento(config, novo) } : novo
    })
  }

  /**
   * Os campos de quem sai da lista vão com ele; quem preenche um papel do modelo traz os que ele reservou. A ficha de quem
   * se escolheu demora a vir: a mudança parte da lista como está quando ela chega, e não de quando se pediu.
   */
  function mudarPessoas(mudanca: (atuais: readonly PessoaDoEnvio[]) => readonly PessoaDoEnvio[]) {
    setRascunho(atual => {
      const pessoas = mudanca(atual.pessoas)
      const ids = new Set(pessoas.map(({ id }) => id))
      const jaEstavam = new Set(atual.pessoas.map(({ id }) => id))
      // Only newcomers bring the fields their role reserved. For someone already listed, adding
      // them again would duplicate the ones in the draft.
      const chegaram = pessoas.filter(({ id, papelDoModelo }) => papelDoModelo && !jaEstavam.has(id))
      return {
        ...atual,
        pessoas: numerarPessoas(pessoas),
        campos: [
          ...atual.campos.filter(({ signatarioId }) => ids.has(signatarioId)),
          ...(modelo ? chegaram.flatMap(pessoa => camposDoPapel(modelo, pessoa)) : []),
        ],
      }
    })
  }

  function usarModelo(id: string) {
    const escolhido = modelos.find(um => um.id === id) ?? null
    const novo = comModelo(rascunho, escolhido, tituloEditado)
    setLivres({})
    setPrazoEditado(!!escolhido)
    // Must be queued before the loop below: tentarDeNovo marks files by id, and these are found
    // only once the new draft is in place.
    setRascunho(novo)
    for (const arquivo of novo.arquivos) if (arquivo.origem === 'modelo-pdf') arquivos.tentarDeNovo(arquivo)
  }

  // Builds a new Set because React ignores a state update that returns the same object.
  const marcarPosicionado = (chave: string) => setPosicionados(atuais => new Set(atuais).add(chave))
  const documento = useDocumentoDoModelo({
    modelo,
    rascunho,
    mudar: setRascunho,
    tituloEditado,
    livres,
    aoGerar(arquivoId, nota, chave) {
      // Replaces all notes instead of merging, since the generated file becomes the only one in
      // the draft.
      setNotas({ [arquivoId]: nota })
      marcarPosicionado(chave)
    },
  })

  async function posicionar() {
    const pendentes = arquivosPorPosicionar(rascunho, posicionados)
    if (!pendentes.length) return
    setPosicionando(true)
    const quemPosiciona = pessoasParaPosicionar(rascunho.pessoas, modelo)
    // rascunho does not change while this function runs, so the fields found so far are
    // accumulated here and each file is searched knowing those of the previous ones.
    let { campos } = rascunho
    for (const arquivo of pendentes) {
      let nota: NotaDosCampos
      try {
        const paginas = await textoDasPaginas(arquivo.bytes!)
        const achado = posicionarCampos(paginas, arquivo.id, quemPosiciona, campos, () => novoIdLocal('c'))
        campos = [...campos, ...achado.campos]
        // Appends to the current draft rather than storing the local list, which would undo edits
        // made during the awaits.
        setRascunho(atual => ({ ...atual, campos: [...atual.campos, ...achado.campos] }))
        nota = achado
      } catch (erro) {
        nota = { tom: 'atencao', linhas: [`Não consegui ler o texto do PDF: ${mensagemDeErro(erro, 'ler o PDF')}`] }
      }
      setNotas(atuais => ({ ...atuais, [arquivo.id]: nota }))
      // Marked even when nothing was found or the PDF could not be read, so the search is not
      // repeated for the same file and participants.
      marcarPosicionado(chaveDoArquivo(arquivo, rascunho))
    }
    setPosicionando(false)
  }

  // Um contrato vem com a assinatura da empresa, até alguém a tirar.
  const faltaAEmpresa =
    !semEmpresa &&
    rascunho.modo === 'assinatura' &&
    rascunho.tipoDocumento === 'contrato' &&
    !rascunho.pessoas.some(assinaPelaEmpresa)

  // Checks every step before destino: going to 1 checks step 0, going to 3 checks 0 to 2, and
  // going to 0 checks nothing. Roles and the company's signature are required only beyond the
  // people step. The Set drops messages that several steps repeat.
  const faltaAntesDe = (destino: number): string[] => [
    ...new Set(
      PASSOS.slice(0, destino).flatMap((_, anterior) => problemasDoPasso(rascunho, anterior, capacidades, deTexto)),
    ),
    ...(destino > PASSO.pessoas
      ? papeisPorPreencher(modelo, rascunho.pessoas).map(({ rotulo }) => `Escolha quem é “${rotulo}”.`)
      : []),
    ...(faltaAEmpresa && destino > PASSO.pessoas
      ? ['Escolha quem assina pela empresa, ou tire a assinatura dela.']
      : []),
  ]

  // Sem as fichas lidas, o texto sairia sem a empresa da pessoa.
  const ocupado = posicionando || documento.gerando || documento.lendo

  async function irParaOPasso(destino: number) {
    // Quem voltasse a meio procuraria os lugares outra vez, e cada um teria dois campos.
    if (ocupado || destino < 0 || destino >= PASSOS.length) return
    if (faltaAntesDe(destino).length) {
      setCobrado(true)
      return
    }
    if (deTexto && destino > PASSO.pessoas) {
      // A failed generation lands on the people step. Clearing cobrado then makes problemas show
      // the reasons given by the document hook.
      setPasso((await documento.gerar()) ? destino : PASSO.pessoas)
      setCobrado(false)
      return
    }
    const faltaPosicionar = arquivosPorPosicionar(rascunho, posicionados).length > 0
    // Jumping from step 0 or 1 straight to 3 with files still to search stops at 2, so the fields
    // can be seen first. From step 2 the jump goes through.
    const chegada = destino === PASSO.revisao && passo < PASSO.campos && faltaPosicionar ? PASSO.campos : destino
    setCobrado(false)
    setPasso(chegada)
    // Not awaited: the step appears at once and posicionando keeps navigation blocked until the
    // search ends.
    if (chegada === PASSO.campos) void posicionar()
  }

  const enviar = () =>
    gravar(async () => {
      const pedido = pedidoDoEnvelope(rascunho)
      const escrito = JSON.stringify(pedido)
      // O mesmo pedido, tentado outra vez, não faz nascer um segundo documento.
      if (pedidoFeito.current.pedido !== escrito) pedidoFeito.current = { pedido: escrito, chave: novoId() }
      setResultado(await clienteDeAssinaturas.criarEnvelope(pedido, pedidoFeito.current.chave))
      return ''
    }, 'enviar o documento')

  return {
    rascunho,
    mudar,
    mudarPessoas,
    arquivos,
    faltaAEmpresa,
    dispensarEmpresa: () => setSemEmpresa(true),
    passo,
    irParaOPasso,
    podeIr: (destino: number) => !ocupado && (destino <= passo || !faltaAntesDe(destino).length),
    /** O que falta até este passo, depois de se tentar seguir. */
    problemas: cobrado ? faltaAntesDe(passo + 1) : documento.problemas,
    modelo,
    usarModelo,
    livres,
    mudarLivre: (campo: string, valor: string) => setLivres(atuais => ({ ...atuais, [campo]: valor })),
    ocupado,
    empresaDoDocumento: {
      empresas: documento.empresas,
      escolhida: documento.empresaId,
      aoEscolher: documento.escolherEmpresa,
    },
    notas,
    esquecerNota: (arquivoId: string) => setNotas(atuais => ({ ...atuais, [arquivoId]: undefined })),
    marcarPosicionado,
    enviar,
    enviando: gravando,
    erroDoEnvio,
    resultado,
  }
}
