import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/faturamento/servidor/umId'
import type { AssinaturaAcao } from '../contratos'
import { enviaDocumentos } from '../direitos'
import { estaNaLixeira } from '../envelope/guarda'
import type { Envelope } from '../tipos'
import type { AcaoNoServidor } from './acao'
import { alcancaDocumento } from './alcance'
import { caminhoDoEnvelope } from './caminhos'

const ACOES = new Map(
  Object.entries(
    import.meta.glob<AcaoNoServidor>('/src/assinaturas/**/*.acaoDaAssinatura.ts', { import: 'default' }),
  ).map(([caminho, carregar]) => [caminho.replace(/^.*\/|\.acaoDaAssinatura\.ts$/g, ''), carregar]),
)

/** Toda mudança que quem envia faz num documento que já existe. */
export default funcao({
  entrada: z.looseObject({ id: umId, acao: z.string().max(60) }),
  quem: enviaDocumentos,
  async executar({ id, acao: nome, ...dados }, contexto) {
    const { ator, banco } = contexto
    const acao = await ACOES.get(nome)?.()
    if (!acao) throw new ErroDaNuvem('invalid-argument', `As assinaturas não conhecem a ação "${nome}".`)
    const { data, error } = acao.entrada.safeParse(dados)
    if (error)
      throw new ErroDaNuvem(
        'invalid-argument',
        `O pedido veio incompleto ou fora do formato (${error.issues[0]?.path.join('.')}).`,
      )
    const ambiente = ator.orgId
    const envelope = await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, id))
    // O de outra empresa ouve o mesmo que o que não existe.
    if (!envelope || !alcancaDocumento(ator, envelope))
      throw new ErroDaNuvem('not-found', 'Este documento não existe mais.')
    if (acao.quem && !acao.quem(ator, envelope))
      throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite esta ação neste documento.')
    if (estaNaLixeira(envelope) && !acao.naLixeira) throw recusa('Este documento está na lixeira: restaure-o antes.')
    const autor = { tipo: 'usuario', nome: ator.nome } as const
    return (await acao.executar(data as never, { contexto, ambiente, envelope, autor })) as AssinaturaAcao['responde']
  },
})
