import { MousePointerClick } from 'lucide-react'
import { type CSSProperties, useState } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'
import { alvoDoGuia, type PassoDoGuia } from './alvoDoGuia'
import { JanelaDoGuia } from './JanelaDoGuia'

interface PropsDoGuia {
  passos: readonly PassoDoGuia[]
  style?: CSSProperties
}

/** Leva a pessoa, um a um, pelos botões da própria tela. */
export function GuiaDaTela({ passos, style }: PropsDoGuia) {
  const [presentes, setPresentes] = useState<readonly PassoDoGuia[]>([])
  return (
    <>
      <Botao
        variante="secundario"
        icone={<MousePointerClick aria-hidden size={16} />}
        style={style}
        onClick={({ currentTarget }) => {
          // Nem todo navegador foca o botão que se aperta, e é a ele que o foco volta.
          currentTarget.focus()
          setPresentes(passos.filter(({ alvo }) => alvoDoGuia(alvo)))
        }}
      >
        Mostrar onde clicar
      </Botao>
      {presentes.length > 0 && <JanelaDoGuia passos={presentes} aoFechar={() => setPresentes([])} />}
    </>
  )
}
