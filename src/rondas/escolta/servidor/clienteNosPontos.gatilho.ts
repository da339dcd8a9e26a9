import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { destinoDoEnvio } from '@/cadastro/clientes/contatosDoCliente'
import { lerClienteComContatos } from '@/cadastro/clientes/servidor/lerClienteComContatos'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { comPadroes } from '@/shell/identidade/identidade'
import {
  type AcompanhamentoDaEscolta,
  caminhoDoAcompanhamento,
  DIAS_DO_LINK,
  destinoDaEscolta,
  enderecoDaEscolta,
} from '../../cliente/servidor/acompanhamento'
import { normalizarEscolta } from '../normalizar'
import type { Escolta } from '../tipos'

const AVISO = 'operacoes.escolta'

const cumpridos = (escolta: Escolta | null): readonly string[] => escolta?.pontosCumpridos ?? []

/** Diz a quem acompanha que a escolta passou por um ponto de controle. */
export default gatilho<Escolta>({
  colecao: 'escoltas',
  quando: ({ antes, depois }) =>
    depois?.avisarClienteNosPontos === true && cumpridos(depois).length > cumpridos(antes).length,
  async executar({ ambiente, id, antes, depois }, meios) {
    const { banco, ajustes, links } = meios
    const { enderecoPublico } = ajustes
    if (!depois || !enderecoPublico) return
    const raiz = `orgs/${ambiente}`
    const { codigo, pontos, pontosCumpridos, clienteId } = normalizarEscolta(depois, id)
    const jaDitos = new Set(cumpridos(antes))
    const passou = pontos.filter(ponto => pontosCumpridos.includes(ponto.id) && !jaDitos.has(ponto.id))
    const daMissao = (await banco.ler<AcompanhamentoDaEscolta>(caminhoDoAcompanhamento(ambiente, id)))?.emails ?? []
    const para = daMissao.length
      ? daMissao
      : destinoDoEnvio(await lerClienteComContatos(banco, raiz, clienteId || undefined), AVISO).emails
    if (!para.length) return
    const identidade = comPadroes(await banco.ler(`${raiz}/config/layout`))
    for (const ponto of passou) {
      const nome = ponto.nome || `ponto ${pontos.indexOf(ponto) + 1}`
      const token = await links.criar(destinoDaEscolta(ambiente, id), DIAS_DO_LINK)
      await enviarAviso(meios, {
        ambiente,
        aviso: AVISO,
        chave: `escolta:${id}:${ponto.id}`,
        origem: { colecao: 'escoltas', id },
        para,
        carta: {
          assunto: `Escolta ${codigo}: passou por ${nome}`,
          texto: [
            'Olá,',
            `A escolta ${codigo} passou por ${nome}.`,
            `Acompanhe por aqui:\n${enderecoDaEscolta(enderecoPublico, token)}`,
            `O link se abre com um código mandado ao seu e-mail, e vale por ${DIAS_DO_LINK} dias.`,
            identidade.nomeExibicao,
          ].join('\n\n'),
        },
      })
    }
  },
})
