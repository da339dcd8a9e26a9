import { useNavigate } from 'react-router'

/** Abre um caminho do sistema sem recarregar a página. */
export const useNavegar = useNavigate
