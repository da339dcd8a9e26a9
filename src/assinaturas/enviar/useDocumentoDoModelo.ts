/*
 * Generates the PDF of a text model once the recipients are known. It picks the person whose data
 * fills the text, finds the company, builds the HTML, turns it into a PDF and uploads it, then
 * replaces the draft's files and fields. gerar tells the caller whether it may move on, leaving
 * the reasons for a refusal in problemas. An unchanged document that is still ready in the draft
 * is not generated again.
 */
import { type Dispatch, type SetStateAction, useState } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { clienteDeAssinaturas } from '../cliente'
import { caminhoDoRascunho, novoIdLocal } from '../envelope/pedido'
import { citaAEmpresa, entreChaves } from '../modelos/camposDaFicha'
import { useBaseDaFicha } from '../modelos/useBaseDaFicha'
import type { ModeloDeAssinatura, PessoaDoEnvio } from '../tipos'
import { papelDoModelo, pdfDoPapel } from './documentoDoModelo'
import { papelDeQuemRecebe } from './modeloNoEnvio'
import { type ArquivoDoRascunho, chaveDoArquivo, participantesDo, type RascunhoDoEnvio } from './rascunho'
import type { NotaDosCampos } from './useNovoDocumento'

const MAXIMO_DO_NOME = 160

const paraQuem = (n: number): string => (n === 1 ? 'quem assina' : `cada uma das ${n} pessoas`)

/**
 * No measured field gives a warning that the signature goes to the record page. Otherwise the tone
 * is 'ok', unless semPessoa has lines to add, which turn it into 'atencao'.
 */
function notaDosLugares(participantes: number, campos: number, semPessoa: readonly string[]): NotaDosCampos {
  if (!campos)
    return {
      tom: 'atencao',
      linhas: [
        'Não consegui medir o lugar de assinatura no documento gerado: a assinatura vai na página de registro, no fim — ou arraste o campo até o lugar.',
      ],
    }
  return {
    tom: semPessoa.length ? 'atencao' : 'ok',
    linhas: [
      `O documento já saiu com o lugar de assinatura de ${paraQuem(participantes)}, no pé do texto — confira.`,
      ...semPessoa,
    ],
  }
}

/** De quem recebe saem os dados do texto. Uma testemunha pode ser colaborador também: manda o papel que cada um preenche. */
function quemRecebe(participantes: readonly PessoaDoEnvio[], modelo: ModeloDeAssinatura): PessoaDoEnvio | undefined {
  // Three attempts in order: whoever fills the recipient role, the first person with origem
  // 'ficha', then the first participant. When the model has no such role, the first search matches
  // nobody; an empty list gives undefined.
  const papel = papelDeQuemRecebe(modelo)
  return (
    participantes.find(({ papelDoModelo }) => papel && papelDoModelo === papel.id) ??
    participantes.find(({ origem }) => origem === 'ficha') ??
    participantes[0]
  )
}

interface Opcoes {
  modelo: ModeloDeAssinatura | null
  rascunho: RascunhoDoEnvio
  mudar: Dispatch<SetStateAction<RascunhoDoEnvio>>
  tituloEditado: boolean
  /** O que se preencheu à mão, por campo do texto. */
  livres: Readonly<Record<string, string>>
  aoGerar: (arquivoId: string, nota: NotaDosCampos, chave: string) => void
}

/** O documento de um modelo de texto, feito quando já se sabe quem o recebe. */
export function useDocumentoDoModelo(opcoes: Opcoes) {
  const { modelo, rascunho, mudar, tituloEditado, livres, aoGerar } = opcoes
  const { orgId, uid } = useAuth()
  const identidade = useIdentidadeVisual()
  const base = useBaseDaFicha(modelo?.tipo === 'texto')
  const { empresaSelecionada } = useEmpresa()
  const [empresaId, setEmpresaId] = useState(empresaSelecionada ?? '')
  const [feito, setFeito] = useState('')
  const [gerando, setGerando] = useState(false)
  const [problemas, setProblemas] = useState<string[]>([])

  const { empresasAtivas } = base
  const { titulo = '', corpo = '' } = modelo?.texto ?? {}
  // A choice is offered only when the text cites the company and more than one is active.
  // Otherwise the list is empty, and so escolhida is undefined too.
  const empresasPorEscolher = citaAEmpresa(`${titulo} ${corpo}`) && empresasAtivas.length > 1 ? empresasAtivas : []
  // Looked up among the companies on offer, so a preselected id that is not there counts as no
  // choice.
  const escolhida = empresasPorEscolher.find(({ id }) => id === empresaId)

  /** A empresa da ficha; de quem é de fora, a única que houver, ou a que se escolheu. */
  function empresaDe(pessoa: PessoaDoEnvio | undefined): Empresa | undefined {
    const unica = empresasAtivas.length === 1 ? empresasAtivas[0] : undefined
    // With two active companies, an outsider gets the chosen one, while an employee whose record
    // yields none gets undefined: the manual choice is never applied to someone with a
    // funcionarioId.
    return base.empresaDaFicha(pessoa?.funcionarioId) ?? unica ?? (pessoa?.funcionarioId ? undefined : escolhida)
  }

  // True means the caller may proceed, including when the model is not a text one and there is
  // nothing to generate. False keeps the user back.
  async function gerar(): Promise<boolean> {
    setProblemas([])
    if (modelo?.tipo !== 'texto') return true
    if (!orgId || !uid) return false
    const impedimento = base.semAcesso ?? (base.erro && mensagemDeErro(base.erro, 'ler as fichas'))
    if (impedimento) {
      setProblemas([`Não consegui gerar o documento: ${impedimento}`])
      return false
    }
    const participantes = participantesDo(rascunho)
    const pessoa = quemRecebe(participantes, modelo)
    const empresa = empresaDe(pessoa)
    // livres is spread last, so a value typed by hand replaces the one from the employee record.
    const { html, titulo, faltaram } = papelDoModelo({
      modelo,
      participantes,
      valores: { ...(pessoa && base.valoresDe(pessoa, empresa?.id)), ...livres },
      marca: marcaDaEmpresa(empresa, identidade),
    })
    if (faltaram.length) {
      const nome = pessoa?.nome.trim() || 'quem recebe'
      setProblemas([`Para montar o documento de ${nome}:`, ...faltaram.map(campo => `faltou ${entreChaves(campo)}`)])
      return false
    }
    const anteriores = rascunho.arquivos.filter(({ origem }) => origem === 'modelo-texto')
    // Quem sai da lista leva os campos dele: outra pessoa com o mesmo nome precisa dos seus.
    const pedido = JSON.stringify([html, participantes.map(({ id }) => id)])
    // The same HTML and people are not enough: a generated file must also still be ready in the
    // draft, so one that was removed is produced again.
    if (pedido === feito && anteriores.some(({ estado }) => estado === 'pronto')) return true

    setGerando(true)
    try {
      const id = novoIdLocal('d')
      const { pdf, bytes, paginas, campos, semPessoa } = await pdfDoPapel(html, id, participantes)
      const caminho = caminhoDoRascunho(orgId, uid, id)
      // Uploaded before the earlier files are deleted, so a failure up to here leaves the previous
      // document in place.
      await clienteDeAssinaturas.subirRascunho(caminho, pdf)
      for (const { caminho: antigo } of anteriores) void clienteDeAssinaturas.apagarRascunho(antigo)
      // The extension takes 4 of the 160 characters: a 200-character title is cut to 156 and the
      // name ends at exactly 160.
      const arquivo: ArquivoDoRascunho = {
        id,
        nome: `${titulo.slice(0, MAXIMO_DO_NOME - 4)}.pdf`,
        caminho,
        paginas,
        bytes,
        tamanho: bytes.length,
        estado: 'pronto',
        erro: null,
        origem: 'modelo-texto',
      }
      mudar(atual => ({
        ...atual,
        titulo: tituloEditado ? atual.titulo : titulo,
        arquivos: [arquivo],
        campos,
      }))
      // Recorded only after success, so a failed attempt does not count as done and the next call
      // tries again.
      setFeito(pedido)
      // The key lets the caller mark this file as positioned. It matters when no field was
      // measured, since a ready file without fields would otherwise be searched for signature
      // places.
      aoGerar(id, notaDosLugares(participantes.length, campos.length, semPessoa), chaveDoArquivo(arquivo, rascunho))
      return true
    } catch (erro) {
      setProblemas([`Não consegui gerar o documento: ${mensagemDeErro(erro, 'gerar o PDF')}`])
      return false
    } finally {
      setGerando(false)
    }
  }

  return {
    gerar,
    gerando,
    lendo: base.carregando,
    problemas,
    /** Vazia quando não há o que escolher. */
    empresas: empresasPorEscolher,
    empresaId: escolhida?.id ?? '',
    escolherEmpresa: setEmpresaId,
  }
}
