import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'

/** Um grupo sem limites tira os que a pessoa tinha, e ninguém o lê ao escolhê-lo. */
export const confirmarSemLimites = ({ nome }: { nome: string }): Promise<boolean> =>
  pedirConfirmacao({
    titulo: `Tirar os limites de ${nome}?`,
    tom: 'perigo',
    mensagem: `Hoje ${nome} só vê uma parte da empresa. Com esta mudança de grupo, passa a ver tudo o que o papel permite.`,
    confirmar: 'Tirar os limites',
  })
