/*
 * Lets a supplier's contact list, save and remove the people of their own team, with a link token
 * in place of a login. Inside one transaction the token leads to the company, the company's people
 * are read, and the requested action is checked and written. The local `equipe` is updated
 * alongside the database, so the answer shows the new list without reading it again. Names are
 * sorted and CPFs masked on the way out; the phone, the plate and the birth date are not sent.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { linkInvalido } from '@nuvem/servidor/links'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { mascaraCpf } from '@/data/texto/documento'
import { marcaDoAmbiente } from '../../convite/servidor/marcaDoAmbiente'
import { mesmoTexto } from '../../termo/servidor/termoNaMesa'
import type { PessoaDeTerceiro, Terceiro } from '../../tipos'
import { jaNaEquipe, pessoaParaGravar, problemaDaPessoa } from '../pessoaDeTerceiro'

const errosPorOrigem = new Tentativas(300, 10 * 60_000, 'resource-exhausted')
const MAIOR_EQUIPE = 2000

const texto = (maximo: number) => z.string().max(maximo)
const pessoa = z.object({
  nome: texto(160),
  cpf: texto(20),
  funcao: texto(80),
  telefone: texto(30),
  vinculo: texto(30).default(''),
  declaraCarteira: z.boolean(),
  dataNascimento: texto(10),
  placa: texto(12),
})

/** O token é de uma empresa só; o ambiente errado, a empresa desativada e o link trocado respondem igual. */
async function empresaDoLink(t: Transacao, orgId: string, token: string): Promise<Terceiro> {
  // The org id goes into a path and is checked first. With a malformed id or a blank token no
  // search is made, and the empty list ends in the same error as a wrong link.
  const candidatas =
    /^[\w-]+$/.test(orgId) && token
      ? await t.buscar(`orgs/${orgId}/terceiros`, { filtros: [['linkToken', '==', token]] })
      : []
  const empresa = candidatas.find(e => e.ativo && mesmoTexto(token, e.linkToken))
  if (!empresa) throw linkInvalido()
  return empresa
}

/** A página em que o responsável de um fornecedor cuida da própria equipe. */
export default funcaoPublica({
  entrada: z.object({
    orgId: texto(128),
    token: texto(64),
    pedido: z.discriminatedUnion('acao', [
      z.object({ acao: z.literal('abrir') }),
      z.object({ acao: z.literal('salvar'), pessoa }),
      z.object({ acao: z.literal('remover'), pessoaId: umId }),
    ]),
  }),
  async executar({ orgId, token, pedido }, { banco, origem }) {
    const feita = await banco.transacao(async t => {
      const empresa = await errosPorOrigem.seErrar(redeDe(origem), () => empresaDoLink(t, orgId, token))
      const colecao = `orgs/${orgId}/terceiros_pessoas` as const
      // Brings those who left as well, since a save has to recognise them by CPF.
      const todas = await t.buscar(colecao, { filtros: [['empresaId', '==', empresa.id]] })
      let equipe = todas.filter(p => p.ativo)
      const agora = agoraEmISO()
      if (pedido.acao === 'salvar') {
        recusarSe(problemaDaPessoa(pedido.pessoa))
        // `declaraCarteira` is a boolean and never blank, so below it counts as written only when
        // a bond came with it; otherwise a form without a bond would overwrite the stored
        // declaration with false.
        const dados = { ...pessoaParaGravar(pedido.pessoa), atualizadoEm: agora }
        // A página não mostra o que já se sabe da pessoa: um campo em branco não o apaga.
        const escritos = Object.fromEntries(
          Object.entries(dados).filter(([campo, v]) => v !== '' && (campo !== 'declaraCarteira' || dados.vinculo)),
        )
        // Quem já está na lista se corrige; quem saiu dela volta, com a sua história.
        const existente = jaNaEquipe(equipe, empresa.id, dados.cpf) ?? todas.find(p => p.cpf === dados.cpf)
        // Correcting someone does not need a new place. For a person with no record, 1999 active
        // people leave room for one more and 2000 do not.
        recusarSe(
          !existente && equipe.length >= MAIOR_EQUIPE && 'A equipe chegou ao limite. Tire quem não trabalha mais.',
        )
        const id = existente?.id ?? novoId()
        const da = { empresaId: empresa.id, empresaNome: empresa.nome, ativo: true }
        // An existing person receives only the fields that were filled in; a new one takes them
        // all, blanks included, plus origin and creation time.
        if (existente) t.atualizar(`${colecao}/${id}`, { ...escritos, ...da })
        else t.criar(`${colecao}/${id}`, { ...dados, ...da, origem: 'link', criadoEm: agora })
        // The order of the spreads matters: with ABC1D23 stored and the plate sent blank, `dados`
        // gives a blank, `existente` puts ABC1D23 over it and `escritos` has no plate to replace
        // it. The result mirrors what the update leaves stored.
        const salva = { ...dados, ...existente, ...escritos, ...da, id } as PessoaDeTerceiro
        equipe = [...equipe.filter(p => p.id !== id), salva]
      }
      if (pedido.acao === 'remover') {
        // Looks only among the active, so removing the same person twice gets this refusal.
        if (!equipe.some(p => p.id === pedido.pessoaId)) throw recusa('Esta pessoa já não está na equipe.')
        // The document stays and is only marked, which is what lets the person come back with
        // their history.
        t.atualizar(`${colecao}/${pedido.pessoaId}`, { ativo: false, atualizadoEm: agora })
        equipe = equipe.filter(p => p.id !== pedido.pessoaId)
      }
      // With no settings document, or without the field, the signed card is not demanded.
      const config = await t.ler<{ exigirCarteiraAssinada?: boolean }>(`orgs/${orgId}/config/terceiros`)
      return { empresa, equipe, exigeCarteira: config?.exigirCarteiraAssinada === true }
    })
    return {
      marca: await marcaDoAmbiente(banco, orgId),
      empresa: { nome: feita.empresa.nome, servico: feita.empresa.servico },
      exigeCarteira: feita.exigeCarteira,
      equipe: feita.equipe
        .map(({ id, nome, cpf, funcao }) => ({ id, nome, cpfMascarado: cpf && mascaraCpf(cpf), funcao }))
        .sort((a, b) => a.nome.localeCompare(b.nome, 'pt-BR')),
    }
  },
})
