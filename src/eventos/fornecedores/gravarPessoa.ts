import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { soDigitos } from '@/data/texto/basico'
import type { PessoaDeTerceiro, Terceiro } from '../tipos'
import { type FormularioDaPessoa, pessoaParaGravar, temCarteira } from './pessoaDeTerceiro'

interface Gravacao {
  /** Nula, a que se põe na equipe. */
  pessoa: PessoaDeTerceiro | null
  empresa: Terceiro
  todas: readonly PessoaDeTerceiro[]
  aoAbrir: FormularioDaPessoa
  form: FormularioDaPessoa
}

export async function gravarPessoa({ pessoa, empresa, todas, aoAbrir, form }: Gravacao): Promise<void> {
  const agora = agoraEmISO()
  const da = { empresaId: empresa.id, empresaNome: empresa.nome, atualizadoEm: agora }
  // Quem saiu da equipe volta com o seu rosto e a sua história.
  const saiu = todas.find(p => !p.ativo && p.empresaId === empresa.id && p.cpf === soDigitos(form.cpf))
  const guardada = pessoa ?? saiu
  if (!guardada) {
    const nova = { ...pessoaParaGravar(form), ...da, ativo: true, origem: 'casa', criadoEm: agora }
    await addItem('terceiros_pessoas', nova)
    return
  }
  await gravarEdicao('terceiros_pessoas', guardada.id, pessoaParaGravar(aoAbrir), pessoaParaGravar(form), {
    sempre: {
      ...da,
      // Corrigir o telefone não traz de volta quem um colega acaba de tirar da equipe.
      ...(!pessoa && { ativo: true }),
      ...(form.vinculo && { declaraCarteira: temCarteira(form) }),
    },
  })
}
