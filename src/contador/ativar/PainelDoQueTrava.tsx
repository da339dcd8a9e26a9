/*
 * Explains which fiscal fields pass to the contador, and whether the lock is on today. The groups
 * come from camposPorTela and do not depend on the lock; marca.trava only changes the wording and
 * the badge of each card. The panel changes nothing itself, and its one button leads to the
 * pedidos tab.
 */
import { SOLICITAR_AJUSTE } from '@/data/contador/seloDoCampo'
import { Selo } from '@/data/ui/avisos/Selo'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { camposPorTela, type GrupoDeCamposDaTela, tituloDoGrupo } from './camposPorTela'
import { useCentralDoAmbiente } from './centralDoAmbiente'

/**
 * An empty list renders nothing, not even the title, so a card can show one list, both or neither.
 */
const Campos = ({ titulo, rotulos }: { titulo: string; rotulos: string[] }) =>
  rotulos.length > 0 && (
    <p className="mt-2 text-sm text-slate-700">
      <span className="block text-xs font-semibold text-slate-600">{titulo}</span>
      {rotulos.join(' · ')}
    </p>
  )

function CartaoDoGrupo({ grupo, trava }: { grupo: GrupoDeCamposDaTela; trava: boolean }) {
  // A screen counts as locked only if the lock is on and it has fields that lock.
  const travado = trava && grupo.travam.length > 0
  // With three locking fields, the badge reads "travado" when the lock is on and "editável por
  // enquanto" when it is off. With none it reads "nada trava aqui" in both cases, even with the
  // lock on.
  const estado = travado ? 'travado' : grupo.travam.length ? 'editável por enquanto' : 'nada trava aqui'
  return (
    <Cartao>
      <CartaoTitulo acoes={<Selo tom={travado ? 'info' : 'neutro'}>{estado}</Selo>}>
        {tituloDoGrupo(grupo)}
      </CartaoTitulo>
      <Campos titulo="Fica com o contador" rotulos={grupo.travam} />
      <Campos titulo="Continua com a equipe" rotulos={grupo.aindaComAEquipe} />
    </Cartao>
  )
}

export function PainelDoQueTrava() {
  const { marca, irPara } = useCentralDoAmbiente()
  // The total shown below adds up the travam lists screen by screen. Labels are unique within a
  // screen but not across screens, so the same label on two screens counts as two. Fields that
  // stay with the team are left out of the total, though their screens are counted.
  const grupos = camposPorTela()
  return (
    <>
      <Cartao className="flex flex-col gap-3 text-sm text-slate-700">
        <p role="status" className="font-medium text-slate-900">
          {marca.trava
            ? 'Hoje: a trava está LIGADA — estes campos só mudam pelo contador.'
            : 'Hoje: a trava está desligada — a equipe ainda edita estes campos, e o contador confere.'}
        </p>
        <p>
          São {grupos.flatMap(({ travam }) => travam).length} informações fiscais, em {grupos.length} telas do sistema.{' '}
          {marca.trava
            ? 'Na tela, cada uma aparece com o selo “Gerenciado pelo Contador”; quem precisa de outro valor pede ajuste ao contador.'
            : 'Quando o contador publicar a linha de base e você aprovar, a trava liga sozinha: daí em diante quem muda é o contador.'}
        </p>
        <p className="rounded-lg border border-slate-200 bg-slate-50 p-3">
          <strong className="font-semibold text-slate-900">Quem pode pedir ajuste:</strong> qualquer pessoa da equipe
          que trabalha na tela (menos o acesso de cliente) toca em “{SOLICITAR_AJUSTE}” ali mesmo, diz o que deveria ser
          e por quê. O pedido vai ao contador da empresa e você acompanha em{' '}
          <button
            type="button"
            className="font-medium text-marca-700 underline-offset-2 hover:underline"
            onClick={() => irPara('pedidos')}
          >
            Pedidos e publicações
          </button>
          .
        </p>
        <p>
          Desligar a Central não apaga nada: os valores publicados ficam nos campos, que voltam a ser editáveis pela
          equipe.
        </p>
      </Cartao>
      <div className="grid gap-4 lg:grid-cols-2">
        {grupos.map(grupo => (
          <CartaoDoGrupo key={grupo.onde} grupo={grupo} trava={marca.trava} />
        ))}
      </div>
    </>
  )
}
