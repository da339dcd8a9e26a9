/*
 * Links the model open in the studio to the stored ones. Opening and duplicating ask first when
 * there are unsaved changes, while saving and deleting run through `gravar`, which takes the
 * action's name for the error phrase. The studio's state changes only after the write has
 * succeeded.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { confirmarSaidaSemSalvar } from '@/data/ui/janelas/sairSemSalvar'
import { motivoDoErro } from '@/sessao/erros/frases'
import { apagarModelo, gravarModelo, ModelosNaoCabem } from '../guardar/gravarModelos'
import type { ModeloDeCracha } from '../tipos'
import type { Estudio } from './useEstudio'

const frase = (erro: unknown, acao: string) =>
  erro instanceof ModelosNaoCabem ? erro.message : `Não consegui ${acao}: ${motivoDoErro(erro)}.`

/** Abrir, salvar, copiar e excluir modelos, sem perder o que está por salvar no estúdio. */
export function useModelosGuardados(estudio: Estudio, empresas: readonly Empresa[]) {
  const { modelo, porSalvar, abrir, abrirPorSalvar, ficouSalvo } = estudio
  const { gravar, gravando } = useGravacao({ frase })

  async function abrirOutro(outro: ModeloDeCracha, como?: { porSalvar: true }) {
    // Opening the model already on screen would replace its unsaved changes.
    if (outro.id === modelo?.id) return
    if (porSalvar && !(await confirmarSaidaSemSalvar())) return
    if (como) abrirPorSalvar(outro)
    else abrir(outro)
  }
  return {
    gravando,
    abrir: abrirOutro,
    salvar: () =>
      modelo &&
      void gravar(async () => {
        const nome = modelo.nome.trim() || 'Modelo sem nome'
        const salvo = await gravarModelo({ ...modelo, nome, atualizadoEm: agoraEmISO() })
        // `modelo` goes as it was on screen, not the copy with the name and time filled in:
        // `ficouSalvo` compares by reference to tell whether it was edited during the write.
        ficouSalvo(modelo, salvo)
        return `Modelo "${salvo.nome}" salvo.`
      }, 'salvar o modelo'),
    // The new id makes it a separate model, and `padrao` is dropped so that saving the copy does
    // not take the mark from the original.
    duplicar: (original: ModeloDeCracha) =>
      abrirOutro(
        { ...original, id: `m${novoId()}`, nome: `${original.nome} (cópia)`, padrao: false },
        { porSalvar: true },
      ),
    async excluir(alvo: ModeloDeCracha) {
      const empresa = empresas.find(({ id }) => id === alvo.empresaId)
      const sim = await pedirConfirmacao({
        titulo: 'Excluir o modelo de crachá?',
        tom: 'perigo',
        mensagem: 'O modelo sai da galeria desta tela. Crachás já impressos não mudam.',
        detalhes: [
          { rotulo: 'Modelo', valor: alvo.nome },
          ...(empresa ? [{ rotulo: 'Empresa', valor: empresa.nome }] : []),
        ],
        confirmar: 'Excluir o modelo',
        cancelar: 'Manter',
      })
      if (!sim) return
      await gravar(async () => {
        await apagarModelo(alvo)
        // Comes after the deletion, so a failure leaves the open model on screen.
        if (alvo.id === modelo?.id) abrir(null)
        return 'Modelo excluído.'
      }, 'excluir')
    },
  }
}
