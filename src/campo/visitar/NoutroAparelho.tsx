import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { marcaDoAparelho } from '@/shell/aparelho/vinculo'

/** Verdadeiro no aparelho que ficou aberto na mesa ou no carro, enquanto a pessoa anda com outro. */
export const seguidaNoutroAparelho = ({ aparelho }: { aparelho?: string }): boolean =>
  !!aparelho && aparelho !== marcaDoAparelho()

export const NoutroAparelho = ({ aoSeguir }: { aoSeguir: () => void }) => (
  <Aviso
    papel="status"
    acoes={
      <Botao variante="secundario" className="min-h-12" onClick={aoSeguir}>
        Seguir com este
      </Botao>
    }
  >
    Você está fazendo esta rota com outro aparelho: a posição deste não conta.
  </Aviso>
)
