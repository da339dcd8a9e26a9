import { Pencil, ScanFace, Trash2 } from 'lucide-react'

const ICONES = { editar: Pencil, excluir: Trash2, rosto: ScanFace }

const idDoDesenho = (nome: string) => `icone-da-lista-${nome}`

/** Os traços dos ícones uma vez só: redesenhá-los em cada cartão é o que mais pesa ao rolar. */
export const DesenhosDosIcones = () => (
  <svg aria-hidden="true" className="absolute size-0">
    {Object.entries(ICONES).map(([nome, Icone]) => (
      <symbol key={nome} id={idDoDesenho(nome)} viewBox="0 0 24 24">
        <Icone />
      </symbol>
    ))}
  </svg>
)

export const IconeDaLista = ({ nome }: { nome: keyof typeof ICONES }) => (
  <svg aria-hidden="true" className="size-4">
    <use href={`#${idDoDesenho(nome)}`} />
  </svg>
)
