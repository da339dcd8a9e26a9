import { buffer } from 'node:stream/consumers'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { EntradaDoZip } from '@/data/arquivos/montarZip'
import { nomeSeguroDeArquivo } from '@/data/arquivos/nomes'
import { nomeDoRelogio } from '@/data/calendario/fuso'
import { diaBr, horaComSegundos } from '@/data/calendario/textos'
import { BOM_UTF8, montarCsv } from '@/data/csv/csv'
import { temPapel } from '@/sessao/permissoes/ator'
import { type NomeDoEvento, TIPOS_DE_EVENTO } from '../../envelope/eventos'
import { nomeDoNavegador, nomesNaHora } from '../../envelope/historico'
import { ROTULOS_DAS_EVIDENCIAS } from '../../envelope/provas'
import { codigoParaLer, nomeDe, ROTULOS_DA_RESPOSTA, ROTULOS_DA_SITUACAO, tituloDo } from '../../envelope/situacao'
import type { Envelope, EventoGuardado } from '../../tipos'
import { acaoDaAssinatura } from '../acao'
import { colecaoDoHistorico, pastaDoEnvelope } from '../caminhos'
import { naMesa } from '../naMesa'
import type { ProvasDoSignatario } from '../provas'

const MINUTOS = 10

const quando = (em: unknown) => `${diaBr(em)} ${horaComSegundos(em)}`

function historicoEmCsv(eventos: readonly EventoGuardado[], { signatarios = [] }: Envelope): string {
  const nomes = nomesNaHora(eventos, signatarios)
  const linhas = eventos.map(({ seq, em, tipo, autor, dados = {}, rede }) => ({
    '#': seq,
    [`Quando (${nomeDoRelogio()})`]: quando(em),
    'O que houve': TIPOS_DE_EVENTO[tipo as NomeDoEvento]?.rotulo ?? tipo,
    Pessoa: nomes.get(seq) ?? '',
    Autor: autor.nome ?? 'sistema',
    IP: rede?.ip ?? '',
    Aparelho: rede?.userAgent ? nomeDoNavegador(rede.userAgent) : '',
    Dados: JSON.stringify(dados),
  }))
  return BOM_UTF8 + montarCsv(linhas)
}

function leiaMe(envelope: Envelope): string {
  const { codigoVerificacao, situacao, criadoEm, criadoPorNome, documentos = [], final, signatarios = [] } = envelope
  return [
    tituloDo(envelope),
    `Situação: ${ROTULOS_DA_SITUACAO[situacao]}`,
    `Enviado em ${quando(criadoEm)} por ${criadoPorNome}`,
    `Código de verificação: ${codigoParaLer(codigoVerificacao)}`,
    '',
    'Impressões digitais (SHA-256):',
    ...documentos.map(({ nome, hashOriginal }) => `${nome}: ${hashOriginal}`),
    ...(final ? [`Documento final: ${final.hash}`] : []),
    '',
    'Pessoas:',
    ...signatarios.map(pessoa => {
      const { resposta, respondeuEm, motivo } = pessoa
      const resultado = resposta ? `${ROTULOS_DA_RESPOSTA[resposta]} em ${quando(respondeuEm)}` : 'sem resposta'
      return `${nomeDe(pessoa)}: ${resultado}${motivo ? ` — ${motivo}` : ''}`
    }),
  ].join('\r\n')
}

/** Tudo o que prova o documento: o que se enviou, o que ficou, o que cada pessoa deu e a história. */
async function entradasDo({ arquivos, banco }: Meios, ambiente: string, envelope: Envelope): Promise<EntradaDoZip[]> {
  const { id, documentos = [], final, digital, signatarios = [] } = envelope
  const doDocumento = { filtros: [['envelopeId', '==', id] as ['envelopeId', '==', string]] }
  const provas = await banco.buscar<ProvasDoSignatario>(`orgs/${ambiente}/assinaturas_provas`, doDocumento)
  const eventos = await banco.buscar<EventoGuardado>(colecaoDoHistorico(ambiente), {
    ...doDocumento,
    ordem: [['seq', 'asc']],
  })
  const nomes = new Map(signatarios.map(pessoa => [pessoa.id, nomeDe(pessoa)]))
  const guardados = [
    ...(final ? [{ nome: 'documento-final.pdf', caminho: final.caminho }] : []),
    ...(digital ? [{ nome: 'documento-assinado-digitalmente.pdf', caminho: digital.caminho }] : []),
    ...documentos.map(({ nome, caminho }) => ({ nome: `original-${nome}`, caminho })),
    ...provas.flatMap(({ signatarioId, evidencias = [], resposta }) => {
      const dela = nomes.get(signatarioId) ?? ''
      const { rubrica } = resposta ?? {}
      const desenho = resposta?.assinatura?.tipo === 'desenhada' ? resposta.assinatura.caminho : null
      const doArquivo = (caminho: string) => caminho.slice(caminho.lastIndexOf('.'))
      return [
        ...evidencias.map(({ tipo, caminho }) => ({
          nome: `${ROTULOS_DAS_EVIDENCIAS[tipo]}-${dela}${doArquivo(caminho)}`,
          caminho,
        })),
        ...(desenho ? [{ nome: `Assinatura-${dela}${doArquivo(desenho)}`, caminho: desenho }] : []),
        ...(rubrica ? [{ nome: `Visto-${dela}${doArquivo(rubrica)}`, caminho: rubrica }] : []),
      ]
    }),
  ]
  const entradas: EntradaDoZip[] = [
    { nome: 'leia-me.txt', conteudo: leiaMe(envelope) },
    { nome: 'historico.csv', conteudo: historicoEmCsv(eventos, envelope) },
    {
      nome: 'provas.json',
      conteudo: JSON.stringify(
        provas.map(({ preparo: _, ida: __, ...prova }) => prova),
        null,
        2,
      ),
    },
  ]
  for (const { nome, caminho } of guardados)
    entradas.push({ nome, conteudo: new Uint8Array(await buffer(await arquivos.abrir(await arquivos.ler(caminho)))) })
  return entradas
}

export default acaoDaAssinatura({
  entrada: z.object({}),
  quem: (ator, { criadoPorUid }) => temPapel(ator, 'Admin') || criadoPorUid === ator.uid,
  naLixeira: true,
  async executar(_, { contexto, ambiente, envelope, autor }) {
    const { arquivos, trabalhos, banco, ator } = contexto
    const { zip, hash } = await trabalhos.fazer<typeof import('../montarDossie.trabalho')>(
      'montarDossie',
      await entradasDo(contexto, ambiente, envelope),
      { ambiente },
    )
    const caminho = `${pastaDoEnvelope(ambiente, envelope.id)}/dossie.zip`
    const guardado = await arquivos.guardar({ caminho, bytes: zip, tipo: 'application/zip', porUid: ator.uid })
    await naMesa(banco, ambiente, envelope.id, ({ envelope: atual, agora, anotar, t }) => {
      atual.dossie = { em: agora, porNome: autor.nome, hashDoPacote: hash }
      if (atual.lixeira)
        t.atualizar(`orgs/${ambiente}/assinaturas_exclusoes/${atual.lixeira.exclusaoId}`, { download: atual.dossie })
      anotar({ tipo: 'dossie_baixado', autor, dados: { hash } })
    }).catch(async erro => {
      // Apagado de vez enquanto o pacote se montava: nada dele pode sobrar.
      await arquivos.apagar(caminho)
      throw erro
    })
    return {
      url: arquivos.endereco(guardado, new Date(Date.now() + MINUTOS * 60_000)),
      nome: nomeSeguroDeArquivo(`dossie-${tituloDo(envelope)}.zip`),
      hash,
    }
  },
})
