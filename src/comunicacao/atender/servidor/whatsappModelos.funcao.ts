import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { ModeloDoSistema } from '@/data/salas/aviso'
import { temPapel } from '@/sessao/permissoes/ator'
import { atende } from '../../conversas/visibilidade'
import type { ModeloDaConta } from '../modelos'
import { IDIOMA_DOS_MODELOS, modelosDoSistema } from '../modelosDoSistema'
import { abrirConta } from './conta'
import { exigirAmbiente, umAmbiente } from './doAmbiente'

interface ModelosCriados {
  criados: string[]
  erros: { nome: string; motivo: string }[]
}

/** O botão que abre uma página deste sistema só diz o caminho dela. */
function noEndereco(modelo: ModeloDoSistema, publico: string | undefined): ModeloDoSistema {
  const { botao } = modelo
  if (!botao?.endereco.startsWith('/')) return modelo
  if (!publico) throw recusa('falta o ajuste ENDERECO_PUBLICO neste servidor')
  return { ...modelo, botao: { ...botao, endereco: publico + botao.endereco } }
}

/** Os modelos da conta no WhatsApp: quem atende os lista, e o Admin cria os do sistema que ainda não estão lá. */
export default funcao({
  entrada: z.object({ orgId: umAmbiente, acao: z.enum(['listar', 'criarFaltantes']) }),
  quem: atende,
  async executar({ orgId, acao }, contexto): Promise<{ modelos: ModeloDaConta[] } & ModelosCriados> {
    exigirAmbiente(contexto.ator, orgId)
    const { plataforma } = await abrirConta(contexto, orgId)
    const modelos = await plataforma.modelos()
    const feitos: ModelosCriados = { criados: [], erros: [] }
    if (acao === 'listar') return { modelos, ...feitos }
    if (!temPapel(contexto.ator, 'Admin')) throw recusa('Só um administrador cria modelos.')
    const existem = new Set(modelos.map(({ name }) => name))
    // Um de cada vez: a plataforma conta os pedidos de cada conta.
    for (const modelo of modelosDoSistema.filter(({ nome }) => !existem.has(nome)))
      try {
        await plataforma.criarModelo(noEndereco(modelo, contexto.ajustes.enderecoPublico), IDIOMA_DOS_MODELOS)
        feitos.criados.push(modelo.nome)
      } catch (erro) {
        feitos.erros.push({ nome: modelo.nome, motivo: (erro as Error).message })
      }
    return { modelos, ...feitos }
  },
})
