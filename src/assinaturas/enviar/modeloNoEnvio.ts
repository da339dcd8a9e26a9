import type { PessoaDoPosicionamento } from '../campos/distribuirLinhas'
import { novoIdLocal } from '../envelope/pedido'
import { contaComoSignatario } from '../envelope/situacao'
import type { CampoDeAssinatura, ModeloDeAssinatura, PapelDoModelo, PessoaDoEnvio } from '../tipos'
import type { ArquivoDoRascunho, RascunhoDoEnvio } from './rascunho'

/** O id de um PDF guardado é o fim do caminho dele. */
export const idDoPdf = (caminho: string): string => /([\w-]+)\.pdf$/.exec(caminho)?.[1] ?? ''

const pdfDoModelo = ({ nome, pdf }: ModeloDeAssinatura): ArquivoDoRascunho[] =>
  pdf
    ? [
        {
          id: idDoPdf(pdf.caminho),
          nome: `${nome}.pdf`,
          caminho: pdf.caminho,
          paginas: pdf.paginas,
          bytes: null,
          tamanho: 0,
          estado: 'enviando',
          erro: null,
          origem: 'modelo-pdf',
        },
      ]
    : []

const doModelo = ({ origem }: ArquivoDoRascunho): boolean => origem === 'modelo-pdf' || origem === 'modelo-texto'

/** O envio como o modelo o descreve; o que a pessoa já escolheu fica, menos o que era do modelo anterior. */
export function comModelo(
  rascunho: RascunhoDoEnvio,
  modelo: ModeloDeAssinatura | null,
  tituloEditado: boolean,
): RascunhoDoEnvio {
  const { deLado, ...atual } = rascunho
  const proprios = [...(deLado?.arquivos ?? []), ...atual.arquivos.filter(arquivo => !doModelo(arquivo))]
  const ids = new Set(proprios.map(({ id }) => id))
  const pessoas = new Set(atual.pessoas.map(({ id }) => id))
  // Quem entretanto saiu da lista já não assina os PDFs que voltam.
  const deVolta = deLado?.campos.filter(({ signatarioId }) => pessoas.has(signatarioId)) ?? []
  const campos = [...deVolta, ...atual.campos.filter(({ documentoId }) => ids.has(documentoId))]
  const semPapeis = {
    ...atual,
    arquivos: proprios,
    campos,
    pessoas: atual.pessoas.map(({ papelDoModelo: _, ...pessoa }) => pessoa),
  }
  if (!modelo) return { ...semPapeis, modeloId: undefined }
  return {
    ...semPapeis,
    modeloId: modelo.id,
    titulo: tituloEditado ? rascunho.titulo : modelo.nome,
    pasta: modelo.pasta,
    etiquetas: modelo.etiquetas,
    modo: modelo.modo,
    tipoDocumento: modelo.tipoDocumento ?? null,
    ordem: modelo.ordem,
    mensagem: modelo.mensagem,
    prazoDias: modelo.prazoDias,
    lembreteACadaDias: modelo.lembreteACadaDias,
    lembrete: modelo.lembrete,
    // Um modelo de texto é o documento inteiro.
    ...(modelo.tipo === 'texto'
      ? { arquivos: [], campos: [], deLado: { arquivos: proprios, campos } }
      : { arquivos: [...pdfDoModelo(modelo), ...proprios] }),
  }
}

/** Os campos que o modelo reservou para o papel que esta pessoa preenche. */
export const camposDoPapel = (modelo: ModeloDeAssinatura, pessoa: PessoaDoEnvio): CampoDeAssinatura[] => {
  const documentoId = modelo.pdf && idDoPdf(modelo.pdf.caminho)
  return documentoId
    ? modelo.campos
        .filter(({ papelId }) => papelId === pessoa.papelDoModelo)
        .map(({ papelId: _, ...campo }) => ({
          ...campo,
          id: novoIdLocal('c'),
          documentoId,
          signatarioId: pessoa.id,
        }))
    : []
}

/** O papel de quem o documento é: dele saem os dados do texto e, num lote, é quem muda de um documento para outro. */
export const papelDeQuemRecebe = ({ papeis }: Pick<ModeloDeAssinatura, 'papeis'>): PapelDoModelo | undefined =>
  papeis.find(({ origem }) => origem === 'colaborador') ??
  papeis.find(({ origem }) => origem === 'contato' || origem === 'livre')

export const papeisPorPreencher = (
  modelo: ModeloDeAssinatura | null,
  pessoas: readonly PessoaDoEnvio[],
): PapelDoModelo[] =>
  (modelo?.papeis ?? []).filter(({ id }) => !pessoas.some(({ papelDoModelo }) => papelDoModelo === id))

const TESTEMUNHA = /testemunha/i

/** Quem preenche um papel de testemunha fica com as linhas de testemunha do papel. */
export const pessoasParaPosicionar = (
  pessoas: readonly Pick<PessoaDoEnvio, 'id' | 'nome' | 'papel' | 'papelDoModelo'>[],
  modelo: Pick<ModeloDeAssinatura, 'papeis'> | null,
): PessoaDoPosicionamento[] =>
  pessoas.filter(contaComoSignatario).map(({ id, nome, papel, papelDoModelo }) => {
    const rotulo = modelo?.papeis.find(doModelo => doModelo.id === papelDoModelo)?.rotulo ?? ''
    return { id, nome, papel: TESTEMUNHA.test(rotulo) ? 'testemunha' : papel }
  })

/** Onde se monta um envio a partir deste modelo. */
export const rotaParaUsarModelo = (id: string): string => `/app/assinaturas?novo=1&modelo=${encodeURIComponent(id)}`
