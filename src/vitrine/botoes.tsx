/*
 * Lays out the button variants, the actions menu, the status badges and the avatars side by side.
 * Constant lists feed the badges and avatars, and one shared set of icon props keeps the icons
 * alike. The section has no state; the menu actions only raise toasts, so nothing is printed,
 * copied or deleted.
 */
import { Copy, FileText, Pencil, Plus, Trash2 } from 'lucide-react'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { Botao, BotaoDeAcao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'

/**
 * Each tone may appear only once, because it is also the React key of its badge. The list is drawn
 * twice, plain and then with discreto, so a new pair shows up in both rows. The Tom type rejects a
 * tone that doesn't exist but won't point out one left off the list.
 */
const SITUACOES: [Tom, string][] = [
  ['neutro', 'Rascunho'],
  ['ok', 'Ativo'],
  ['info', 'Férias até 14/03'],
  ['atencao', 'ASO vence em 6 dias'],
  ['grave', 'CNV vencida'],
]

/**
 * The names double as React keys, so they must not repeat here. The extra avatar at size 48 may
 * reuse a name because it sits outside the mapped list.
 */
const PESSOAS = ['Maria da Silva', 'João Batista Pereira', 'Antônia Ferreira', 'Édson Lima', 'Zuleica Prado', '']

export function SecaoDeBotoes() {
  const notify = useToast()
  // Spread into every icon of this section, so size and accessibility are set in one place.
  // aria-hidden keeps the drawings away from screen readers, which means the name of a button has
  // to come from its text or, for the icon-only one, from its title.
  const icone = { 'aria-hidden': true, size: 16 } as const
  return (
    <div className="grid gap-4 lg:grid-cols-2">
      <Cartao>
        <CartaoTitulo>Botões</CartaoTitulo>
        <div className="flex flex-wrap items-center gap-2">
          <Botao icone={<Plus {...icone} />}>Admitir pessoa</Botao>
          <BotaoDeExportar exportar={() => false} />
          <Botao variante="fantasma">Limpar filtros</Botao>
          <Botao variante="escritorio">Conferir</Botao>
          <Botao variante="perigo">Desligar</Botao>
          <Botao disabled>Salvar</Botao>
          <BotaoIcone title="Editar">
            <Pencil {...icone} />
          </BotaoIcone>
        </div>
        <div className="mt-4 flex flex-wrap items-center gap-2">
          <BotaoDeAcao>Fechar o mês</BotaoDeAcao>
          <BotaoDeAcao variant="success">Aprovar</BotaoDeAcao>
          <BotaoDeAcao variant="neutral">Voltar</BotaoDeAcao>
          <BotaoDeAcao variant="danger">Recusar</BotaoDeAcao>
          <MenuDeAcoes
            rotulo="Mais ações"
            itens={[
              {
                id: 'ficha',
                rotulo: 'Imprimir a ficha',
                descricao: 'Ficha de registro em A4, com a foto',
                icone: <FileText {...icone} />,
                // The closure uses notify from the component, which is why the items are built
                // inside the JSX and not in a module constant like the lists above.
                aoClicar: () => notify('Ficha enviada para a impressora.'),
              },
              {
                id: 'copiar',
                rotulo: 'Copiar o link',
                icone: <Copy {...icone} />,
                aoClicar: () => notify('Link copiado.'),
              },
              {
                id: 'excluir',
                rotulo: 'Excluir o cadastro',
                icone: <Trash2 {...icone} />,
                perigo: true,
                // The destructive item always ends in a refusal: the second argument selects the
                // error kind of toast, which the other two items leave out.
                aoClicar: () => notify('O servidor recusou: seu usuário não tem permissão para isso.', 'error'),
              },
            ]}
          />
        </div>
      </Cartao>
      <Cartao>
        <CartaoTitulo>Selos e pessoas</CartaoTitulo>
        <div className="flex flex-wrap items-center gap-2">
          {SITUACOES.map(([tom, texto]) => (
            <Selo key={tom} tom={tom}>
              {texto}
            </Selo>
          ))}
        </div>
        <div className="mt-3 flex flex-wrap items-center gap-x-4 gap-y-2">
          {SITUACOES.map(([tom, texto]) => (
            <Selo key={tom} tom={tom} discreto>
              {texto}
            </Selo>
          ))}
        </div>
        <div className="mt-4 flex flex-wrap items-center gap-2">
          {PESSOAS.map(nome => (
            <Avatar key={nome} nome={nome} />
          ))}
          <Avatar nome="Maria da Silva" tamanho={48} />
        </div>
      </Cartao>
    </div>
  )
}
