/*
 * Puts a company's eSocial download in motion without making any of the search or download calls
 * itself. The action checks the typed CPFs and the certificate, queues one search record per
 * person, then marks the company's record as 'andando' with a new `chamada`. All reads and writes
 * go through the same mesa. Running it again resumes a download: people already listed keep their
 * progress, unless a restart is asked for and their search ended empty.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { certificadoParaUsar } from '@/data/servidor/governo/certificado'
import { umId } from '@/data/servidor/umId'
import { compararTexto, soDigitos } from '@/data/texto/basico'
import { cpfValido, raizDaInscricao } from '@/data/texto/documento'
import { vaiAoEsocial } from '../../admissao/categoria'
import { diaDaChegada } from '../../admissao/contrato'
import { COLECOES_DA_BAIXA_DO_ESOCIAL as COLECOES } from '../../eventos/colecoes'
import { type MesaDoEsocial, naMesa } from '../../eventos/servidor/mesa'
import { cpfsDigitados } from '../cpfsDigitados'
import { ACESSOS_POR_DIA, type BaixaDoEsocial, type PessoaDaBaixa } from '../tipos'
import { buscaDaPessoa } from './janelas'

async function listarPessoas(mesa: MesaDoEsocial, empresa: Empresa, extras: readonly string[], recomecar: boolean) {
  const empresaId = empresa.id
  const fichas = (await mesa.buscar<Funcionario>('funcionarios', ['empresaId', '==', empresaId]))
    .filter(ficha => cpfValido(ficha.cpf) && !ficha.contratacaoCancelada && vaiAoEsocial(ficha))
    .sort((a, b) => compararTexto(a.admissao, b.admissao))
  // A CPF with several fichas keeps the last one in the sorted list, so the sort by admission
  // decides whose name, id and arrival day are used.
  const fichaDe = new Map(fichas.map(ficha => [soDigitos(ficha.cpf), ficha]))
  const listadas = await mesa.buscar<PessoaDaBaixa>(COLECOES.pessoas, ['empresaId', '==', empresaId])
  const jaListados = new Set(listadas.map(({ cpf }) => cpf))
  // A restart only touches people with no windows left and nothing found; a search still under
  // way, or one that found events, stays as it is.
  const naoAchados = recomecar ? listadas.filter(p => !p.janelas.length && !p.achados).map(({ cpf }) => cpf) : []
  const novos = [...fichaDe.keys(), ...extras.map(soDigitos)].filter(cpf => !jaListados.has(cpf))
  for (const cpf of new Set([...novos, ...naoAchados])) {
    const ficha = fichaDe.get(cpf)
    // Quem não estava na época que a ficha diz é procurado desde que a empresa existe.
    const desde = (ficha && !jaListados.has(cpf) && diaDaChegada(ficha)) || empresa.esocial?.dataAbertura
    mesa.t.gravar(`${mesa.raiz}/${COLECOES.pessoas}/${empresaId}_${cpf}`, {
      empresaId,
      cpf,
      nome: ficha?.nome ?? null,
      funcionarioId: ficha?.id ?? null,
      ...buscaDaPessoa(desde, Date.now()),
    })
  }
}

export default acaoDoEsocial({
  entrada: z.object({
    empresaId: umId,
    teto: z.number().int().min(1).max(ACESSOS_POR_DIA),
    cpfsExtras: z.union([z.string().max(8_000), z.array(z.string().max(20)).max(500)]).default([]),
    recomecar: z.boolean().default(false),
  }),
  executar: ({ empresaId, teto, cpfsExtras, recomecar }, contexto) =>
    naMesa(contexto, async mesa => {
      const { cpfs, recusa } = cpfsDigitados(cpfsExtras)
      if (recusa) throw new RecusaDoEsocial(recusa)
      const empresa = await mesa.empresa(empresaId)
      // Comes before the queue is written, so a certificate error ends the action with nobody
      // listed.
      await certificadoParaUsar(contexto, mesa.orgId, empresa)
      await listarPessoas(mesa, empresa, cpfs, recomecar)
      const caminho = `${mesa.raiz}/${COLECOES.empresas}/${empresaId}` as const
      const pedido = { raiz: raizDaInscricao(1, empresa.cnpj), situacao: 'andando', teto, chamada: novoId() }
      // Used only on creation. The single null window makes the first question about rubricas an
      // undated one. Resuming leaves `acessos` out of the update, so today's count is not reset.
      const comeco = { acessos: null, ultimoErro: null, rubricas: { janelas: [null], feitas: 0, achados: 0 } }
      if (await mesa.ler<BaixaDoEsocial>(COLECOES.empresas, empresaId)) mesa.t.atualizar(caminho, pedido)
      else mesa.t.criar(caminho, { ...pedido, ...comeco })
      mesa.anotar('baixar', empresaId, `Leitura do que o governo tem, com até ${teto} acessos por dia`)
      return {}
    }),
})
