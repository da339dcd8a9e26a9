/*
 * Exchanges a code for a session and returns everything the signing page needs. The code is
 * checked first; then naMesa records the confirmation and, the first time, the viewing; after that
 * the proofs, refusal reasons and digital methods are read to build the answer. The documents and
 * fields are returned only after the check, and the fields are limited to this signer's own.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { provedoresParaAssinar } from '../../../certificado/servidor/provedoresDeNuvem'
import { metodosQueServem } from '../../../certificado/servidor/raizesDeConfianca'
import { CANAIS_DO_CODIGO } from '../../../envelope/constantes'
import { ehEvidencia } from '../../../envelope/provas'
import { assinaPelaEmpresa, nomeDe, respostasPossiveis, tituloDo } from '../../../envelope/situacao'
import { caminhoDasProvas, destinoDoSignatario } from '../../../servidor/caminhos'
import { lerMetodosDigitais } from '../../../servidor/config'
import { contatoDoCanal } from '../../../servidor/mandarCodigo'
import { naMesa } from '../../../servidor/naMesa'
import type { ProvasDoSignatario } from '../../../servidor/provas'
import { textosDaAssinatura } from '../../textos'
import { acaoAntesDoCodigo } from '../acaoDoLink'
import { motivosDeRecusaDo } from '../motivosDeRecusa'
import { MINUTOS_DA_SESSAO } from '../quemChegou'

export default acaoAntesDoCodigo({
  antesDoCodigo: true,
  entrada: z.object({ canal: z.enum(CANAIS_DO_CODIGO), codigo: z.string().max(20) }),
  async executar({ canal, codigo }, { contexto, ambiente, envelope, signatario, rede, autor }) {
    const { banco, codigos, origem } = contexto
    const { id: signatarioId, fatores, metodos = ['codigo'], rubricarTodas, anexoPedido = '', digital } = signatario
    const contato = contatoDoCanal(signatario, canal)
    recusarSe(!contato && 'Este canal não está disponível para você. Peça ajuda a quem enviou o documento.')
    // The same MINUTOS_DA_SESSAO goes to conferir below, so the expiry the page is told matches
    // the session's length. Changing one without the other would let the page rely on a session
    // that has already ended.
    const sessaoExpiraEm = new Date(Date.now() + MINUTOS_DA_SESSAO * 60_000).toISOString()
    const destino = destinoDoSignatario(ambiente, envelope.id, signatarioId)
    // Must come before naMesa: if it throws, neither the confirmation nor the viewing enters the
    // history.
    const sessao = await codigos.conferir(destino, contato, codigo, MINUTOS_DA_SESSAO, origem)
    await naMesa(banco, ambiente, envelope.id, mesa => {
      const dela = { signatarioId, autor, rede }
      mesa.anotar({ tipo: 'codigo_confirmado', ...dela, dados: { canal, destino: contato } })
      // Só agora ele se abre; antes do código, o link pode ter sido experimentado por quem o enviou.
      const quem = mesa.signatario(signatarioId)
      // vistoEm marks the first viewing and is not moved afterwards. Someone who comes back with
      // another code adds a 'codigo_confirmado' entry but no second 'visualizado'.
      if (quem.vistoEm) return
      quem.vistoEm = mesa.agora
      mesa.anotar({ tipo: 'visualizado', ...dela })
    })

    // The three reads do not depend on each other, so they run together.
    const [provas, motivos, digitais] = await Promise.all([
      banco.ler<ProvasDoSignatario>(caminhoDasProvas(ambiente, envelope.id, signatarioId)),
      motivosDeRecusaDo(banco, ambiente),
      lerMetodosDigitais(banco, ambiente),
    ])
    // With no proofs recorded yet this is an empty set, and each requested piece of evidence is
    // returned with enviada false.
    const enviadas = new Set(provas?.evidencias?.map(({ tipo }) => tipo))
    // Older or partial envelopes may lack these fields, so each has a default. The envelope's
    // origem is renamed because the context's own origem is already in scope.
    const { modo = 'assinatura', documentos = [], campos = [], origem: deOnde } = envelope
    // Cloud providers are looked up only if the signer may use a certificate and the environment
    // allows the cloud; otherwise the list is empty. semArquivoA1 appears only when certificate
    // files are turned off, so its absence means they are allowed. competencia likewise exists
    // only for envelopes that came from an 'espelho-ponto'.
    return {
      sessao,
      sessaoExpiraEm,
      envelope: {
        titulo: tituloDo(envelope),
        modo,
        documentos: documentos.map(({ id, nome, paginas, hashOriginal }) => ({ id, nome, paginas, hashOriginal })),
        ...(deOnde?.tipo === 'espelho-ponto' && { competencia: deOnde.competencia }),
      },
      eu: {
        id: signatarioId,
        nome: nomeDe(signatario),
        campos: campos.filter(campo => campo.signatarioId === signatarioId),
        respostasPossiveis: respostasPossiveis(modo, signatario),
        pedeCpf: fatores.includes('cpf'),
        rubricarTodas,
        metodos: metodosQueServem(contexto, metodos),
        evidencias: fatores.filter(ehEvidencia).map(tipo => ({ tipo, enviada: enviadas.has(tipo) })),
        anexoPedido,
        pelaEmpresa: assinaPelaEmpresa(signatario),
        provedoresDeNuvem:
          metodos.includes('certificado') && digitais.nuvem ? await provedoresParaAssinar(contexto) : [],
        ...(!digitais.arquivo && { semArquivoA1: true }),
      },
      textos: { ...textosDaAssinatura(modo, signatario), motivosDeRecusa: motivos },
      ...(digital && { assinaturaDigital: { titular: digital.titular, como: digital.como } }),
    }
  },
})
