/*
 * Puts an envelope in the trash and writes a separate record of the exclusion. The request, the
 * retention settings and the employees' files are dealt with first; then, inside `naMesa`, a
 * document already in the trash or under legal hold is refused, the retention deadline is worked
 * out and the envelope is marked. Nothing is erased here: envelope, record and answer all carry
 * the same `apagarEm`.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import { z } from 'zod'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { temPapel } from '@/sessao/permissoes/ator'
import {
  categoriaSugerida,
  DIAS_NA_LIXEIRA,
  estaNaLixeira,
  fimDoPrazoDeGuarda,
  problemasDaExclusao,
} from '../../envelope/guarda'
import { contaComoSignatario, tituloDo } from '../../envelope/situacao'
import type { Envelope, RegistroDeExclusao } from '../../tipos'
import { acaoDaAssinatura } from '../acao'
import { lerConfig } from '../config'
import { naMesa } from '../naMesa'
import { recusarSeGuardado } from './guardas'

const UM_DIA = 86_400_000

/** Da saída do último dos colaboradores; vazio enquanto um deles trabalha, e nada quando não há nenhum. */
async function saidaDosColaboradores(banco: Banco, ambiente: string, { signatarios = [] }: Envelope) {
  // Signers without `funcionarioId` fall away, and the `Set` keeps one person from being read
  // twice.
  const ids = [...new Set(signatarios.flatMap(({ funcionarioId }) => funcionarioId ?? []))]
  const fichas = await Promise.all(ids.map(id => banco.ler<Funcionario>(`orgs/${ambiente}/funcionarios/${id}`)))
  // A missing file is left out, while a file without a leaving date gives '', meaning still
  // employed.
  const saidas = fichas.flatMap(ficha => (ficha ? (ficha.desligamentoEm ?? '') : []))
  if (!saidas.length) return undefined
  // One '' outweighs every date: ['2021-03-01', ''] gives '', and ['2023-06-30', '2021-03-01']
  // gives '2023-06-30'. The sort is by text, so the dates must be written year first.
  return saidas.includes('') ? '' : saidas.sort().at(-1)
}

export default acaoDaAssinatura({
  entrada: z.object({
    motivo: z.string().max(2_000),
    confirmacao: z.string().max(50),
    categoria: z.enum(['trabalhista', 'saude', 'fiscal', 'contratos']).optional(),
  }),
  quem: ator => temPapel(ator, 'Admin'),
  async executar(pedido, { contexto: { banco }, ambiente, envelope, autor }) {
    const problemas = problemasDaExclusao(pedido)
    if (problemas.length) throw recusa(problemas.join(' '), { problemas })
    const motivo = pedido.motivo.trim()
    const categoria = pedido.categoria ?? categoriaSugerida(envelope)
    const { prazosDeGuarda } = await lerConfig(banco, ambiente)
    const desligamentoEm = await saidaDosColaboradores(banco, ambiente, envelope)

    return naMesa(banco, ambiente, envelope.id, async ({ envelope: atual, agora, anotar, t }) => {
      if (estaNaLixeira(atual)) throw recusa('Este documento já está na lixeira.')
      await recusarSeGuardado(t, ambiente, atual)
      // The count starts at completion, else at cancellation, else now. `desligamentoEm` is left
      // out only when undefined, so the '' of someone still employed does get through.
      const prazoAte = fimDoPrazoDeGuarda({
        categoria,
        prazos: prazosDeGuarda,
        encerradoEm: atual.concluidoEm ?? atual.canceladoEm ?? agora,
        ...(desligamentoEm !== undefined && { desligamentoEm }),
      })
      // A null deadline counts as still within it, and so does a deadline that falls today.
      const dentroDoPrazoDeGuarda = prazoAte === null || prazoAte >= hoje()
      const apagarEm = new Date(Date.parse(agora) + DIAS_NA_LIXEIRA * UM_DIA).toISOString()
      // Uma exclusão de cada vez: a que foi desfeita continua contada.
      const exclusaoId = `${atual.id}-${(atual.eventos ?? 0) + 1}`
      // `exclusaoId` kept in `lixeira` is how later actions find the record created below.
      atual.naLixeira = true
      atual.lixeira = { em: agora, porNome: autor.nome, motivo, apagarEm, prazoAte, exclusaoId }
      t.criar(`orgs/${ambiente}/assinaturas_exclusoes/${exclusaoId}`, {
        envelopeId: atual.id,
        empresas: atual.empresas ?? [''],
        estado: 'na_lixeira',
        titulo: tituloDo(atual),
        codigoVerificacao: atual.codigoVerificacao ?? '',
        quantidadeDeSignatarios: atual.signatarios?.filter(contaComoSignatario).length ?? 0,
        excluidoEm: agora,
        excluidoPorNome: autor.nome,
        motivo,
        categoria,
        dentroDoPrazoDeGuarda,
        prazoAte,
        apagarEm,
        hashesOriginais: atual.documentos?.map(({ hashOriginal }) => hashOriginal) ?? [],
        ...(atual.final && { hashFinal: atual.final.hash }),
        ...(atual.dossie && { download: atual.dossie }),
      } satisfies Omit<RegistroDeExclusao, 'id'> & { empresas: string[] })
      anotar({ tipo: 'excluido', autor, dados: { apagarEm, dentroDoPrazoDeGuarda, motivo } })
      return { apagarEm }
    })
  },
})
