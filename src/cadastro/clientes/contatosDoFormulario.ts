import { lerEmails } from '@/data/texto/email'
import type { ContatosDoCliente } from '../tipos'
import { type ContatosNoEditor, type ContatosPorSetor, contatosParaGravar, destinoDoEnvio } from './contatosDoCliente'
import type { FormularioDoCliente } from './formularioDoCliente'
import { SETORES_DO_CLIENTE } from './setoresDoCliente'

type ContatosGuardados = Pick<ContatosDoCliente, 'contatosPorSetor' | 'podemAbrirRelatorios'> | null

export interface ContatosEmEdicao {
  /** O formulário e o que estava guardado quando a janela abriu. */
  aoAbrir: { form: FormularioDoCliente; guardados: ContatosGuardados }
  /** Como estão agora. */
  guardados: ContatosGuardados
  veDinheiro: boolean
}

const iguais = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

/** O que esta pessoa não tocou fica como outra o gravou com a janela aberta. */
const semDesfazerOsOutros = <T>(meu: T, eraMeu: T, guardado: T, eraGuardado: T): T =>
  iguais(meu, eraMeu) && !iguais(guardado, eraGuardado) ? guardado : meu

function setoresAoSalvar(form: FormularioDoCliente, edicao: ContatosEmEdicao): ContatosPorSetor {
  const { aoAbrir, guardados, veDinheiro } = edicao
  const meus = contatosParaGravar(form.contatos)
  const eramMeus = contatosParaGravar(aoAbrir.form.contatos)
  const setores: ContatosPorSetor = {}
  for (const { id, dinheiro } of SETORES_DO_CLIENTE) {
    const guardado = guardados?.contatosPorSetor[id]
    const eraGuardado = aoAbrir.guardados?.contatosPorSetor[id]
    const fica = dinheiro && !veDinheiro ? guardado : semDesfazerOsOutros(meus[id], eramMeus[id], guardado, eraGuardado)
    if (fica) setores[id] = fica
  }
  return setores
}

const enderecosDe = (editor: ContatosNoEditor): Set<string> =>
  new Set(SETORES_DO_CLIENTE.flatMap(({ id }) => editor[id].contatos.map(({ email }) => email)))

/** O primeiro de quem recebe a fatura; sem ninguém marcado, o do cadastro, menos quem acabou de sair de todos os setores. */
function emailDaNota(
  form: FormularioDoCliente,
  antes: FormularioDoCliente,
  contatosPorSetor: ContatosPorSetor,
): string {
  const [daFatura] = destinoDoEnvio({ contatosPorSetor }, 'financeiro.fatura-cliente').emails
  if (daFatura) return daFatura
  const eram = enderecosDe(antes.contatos)
  const sao = enderecosDe(form.contatos)
  const { emails } = lerEmails(form.email)
  const ficam = emails.filter(email => !eram.has(email) || sao.has(email))
  return ficam.length < emails.length ? ficam.join(', ') : form.email
}

/** Os contatos e o e-mail da nota como ficam ao salvar. O que é do dinheiro só muda nas mãos de quem o pode ver. */
export function contatosAoSalvar(form: FormularioDoCliente, edicao: ContatosEmEdicao) {
  const { aoAbrir, guardados, veDinheiro } = edicao
  const contatosPorSetor = setoresAoSalvar(form, edicao)
  return {
    email: veDinheiro ? emailDaNota(form, aoAbrir.form, contatosPorSetor) : form.email,
    contatosPorSetor,
    podemAbrirRelatorios: semDesfazerOsOutros(
      form.podemAbrirRelatorios,
      aoAbrir.form.podemAbrirRelatorios,
      guardados?.podemAbrirRelatorios ?? [],
      aoAbrir.guardados?.podemAbrirRelatorios ?? [],
    ),
  }
}
