/*
 * Shows the window in which a supplier's team member is created, when pessoa is null, or edited.
 * Saving checks the draft locally, shows the first problem found and otherwise hands the draft to
 * gravarPessoa. Removing the person and erasing the face exist just for someone already stored,
 * and both ask for confirmation first. The three actions share one gravar, whose gravando flag
 * disables the footer buttons; saving and removing close the window when gravar returns a truthy
 * result.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { formatarCpf } from '@/data/texto/documento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { PessoaDeTerceiro, Terceiro } from '../tipos'
import { CamposDaPessoa } from './CamposDaPessoa'
import { credenciaisQueFicam } from './credenciaisQueFicam'
import { gravarPessoa } from './gravarPessoa'
import { jaNaEquipe, PESSOA_EM_BRANCO, problemaDaPessoa } from './pessoaDeTerceiro'
import { tirarDaEquipe } from './tirarDaEquipe'

/**
 * The import sits in a type position: it types the call without loading the server module into
 * this one.
 */
export const terceirosCredenciar =
  noServidor<typeof import('./servidor/terceirosCredenciar.funcao')>('terceirosCredenciar')

interface Props {
  pessoa: PessoaDeTerceiro | null
  empresa: Terceiro
  todas: readonly PessoaDeTerceiro[]
  aoFechar: () => void
}

/**
 * CPF and phone enter the form already masked, and a missing vinculo becomes an empty string so
 * that the field holds text in both cases.
 */
const doFormulario = (pessoa: PessoaDeTerceiro | null) =>
  pessoa
    ? {
        nome: pessoa.nome,
        cpf: formatarCpf(pessoa.cpf),
        funcao: pessoa.funcao,
        placa: pessoa.placa,
        telefone: mascaraDeTelefone(pessoa.telefone),
        vinculo: pessoa.vinculo ?? '',
        declaraCarteira: pessoa.declaraCarteira,
        dataNascimento: pessoa.dataNascimento,
      }
    : PESSOA_EM_BRANCO

export function JanelaDaPessoa({ pessoa, empresa, todas, aoFechar }: Props) {
  const { form, mudar, salvo, alterado } = useRascunho(() => doFormulario(pessoa))
  const [problema, setProblema] = useState<string | null>(null)
  const { gravar, gravando } = useGravacao()

  async function salvar() {
    const repetida = jaNaEquipe(todas, empresa.id, form.cpf, pessoa?.id)
    // A single message is kept: a problem in the fields hides the repeated CPF until it is solved.
    const achado = problemaDaPessoa(form) ?? (repetida ? `Este CPF já está na equipe (${repetida.nome}).` : null)
    // Set even when null, so that the message of an earlier attempt goes away.
    setProblema(achado)
    if (achado) return
    const feito = await gravar(async () => {
      await gravarPessoa({ pessoa, empresa, todas, aoAbrir: salvo, form })
      return pessoa ? 'Pessoa atualizada.' : 'Pessoa cadastrada.'
    }, 'salvar a pessoa')
    if (feito) aoFechar()
  }

  async function remover() {
    // The ! holds because the footer button that calls this is rendered just when pessoa exists.
    const { id, nome, funcao } = pessoa!
    // The await inside the argument finishes before pedirConfirmacao is called, so the question
    // opens with the notice in it. A failed read does not stop it: credenciaisQueFicam then
    // returns a text asking to check by hand.
    const sim = await pedirConfirmacao({
      titulo: nome ? `Tirar ${nome} da equipe?` : 'Tirar esta pessoa da equipe?',
      tom: 'perigo',
      mensagem: 'A pessoa deixa de poder ser credenciada. O histórico de entradas continua.',
      detalhes: [
        { rotulo: 'Pessoa', valor: nome },
        { rotulo: 'Empresa', valor: empresa.nome || '—' },
        { rotulo: 'Função', valor: funcao },
      ],
      aviso: await credenciaisQueFicam('pessoaId', id),
      confirmar: 'Tirar da equipe',
      cancelar: 'Manter',
    })
    if (!sim) return
    const feito = await gravar(async () => {
      await tirarDaEquipe(id)
      return `${nome} saiu da equipe.`
    }, 'tirar a pessoa da equipe')
    if (feito) aoFechar()
  }

  async function apagarRosto() {
    const { id, nome } = pessoa!
    const sim = await pedirConfirmacao({
      titulo: `Apagar o rosto de ${nome}?`,
      tom: 'perigo',
      mensagem: 'A pessoa passa a entrar pelo QR até cadastrar o rosto de novo, pela credencial dela.',
      confirmar: 'Apagar o rosto',
      cancelar: 'Manter',
    })
    // Unlike removal, this leaves the window open, so the draft can still be edited and saved.
    if (sim)
      await gravar(async () => {
        await terceirosCredenciar({ acao: 'apagarRosto', pessoaId: id })
        return 'Rosto apagado.'
      }, 'apagar o rosto')
  }

  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterado}
      tipo={empresa.nome}
      secoes={[]}
      titulo={pessoa?.nome || 'Nova pessoa'}
      rodape={
        pessoa && (
          <>
            {pessoa.temRosto && (
              <Botao variante="secundario" disabled={gravando} onClick={() => void apagarRosto()}>
                Apagar o rosto
              </Botao>
            )}
            <Botao variante="secundario" disabled={gravando} onClick={() => void remover()}>
              Tirar da equipe
            </Botao>
          </>
        )
      }
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <CamposDaPessoa form={form} mudar={mudanca => mudar(antes => ({ ...antes, ...mudanca }))} />
      {problema && <AvisoEmLinha>{problema}</AvisoEmLinha>}
    </FormularioEmJanela>
  )
}
